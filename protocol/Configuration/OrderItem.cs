namespace Taloran.Client.Metagame.Model;

public enum OrderItemType
{
    Chest = 0,
    Currency = 1,
    Card = 2,
}

/// <summary>One of the goods of an order.</summary>
/// <param name="ItemId">The kind of chest, the currency or the card.</param>
public sealed record OrderItem(OrderItemType OrderItemType, string ItemId, int Amount);
