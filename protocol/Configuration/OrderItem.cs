using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Model;

public enum OrderItemType
{
    Chest = 0,
    Currency = 1,
    Card = 2,
}

/// <summary>One of the goods of an order.</summary>
/// <param name="ItemId">The kind of chest, the currency or the card.</param>
public sealed record OrderItem(OrderItemType OrderItemType, string ItemId, int Amount)
{
    /// <summary>The goods of an offer, without those of a kind that this program does not know.</summary>
    public static OrderItem[] CreateItems(Offer offer) => [.. offer.Items.Select(static item => item.Selector switch
    {
        "card" => new OrderItem(OrderItemType.Card, item.Card.Id, item.Quantity),
        "currency" => new OrderItem(OrderItemType.Currency, item.Currency.Type, item.Quantity),
        "chest" => new OrderItem(OrderItemType.Chest, item.Chest.Type, item.Quantity),
        _ => null,
    }).OfType<OrderItem>()];
}
