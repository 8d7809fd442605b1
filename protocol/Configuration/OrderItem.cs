using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Model;

public enum OrderItemType
{
    Chest = 0,
    Currency = 1,
    Card = 2,
}

/// <summary>A part of a purchase: a chest, copies of a card, or an amount of a currency.</summary>
/// <param name="ItemId">The type of chest, the currency or the card.</param>
public sealed record OrderItem(OrderItemType OrderItemType, string ItemId, int Amount)
{
    /// <summary>Whether this program supports the type of an item, and the details for that type are present.</summary>
    public static bool IsKnown(Item item) =>
        item is { Selector: "card", Card: not null } or { Selector: "chest", Chest: not null } or { Selector: "currency", Currency: not null };

    /// <summary>Returns the items of an offer, except those that this program does not support.</summary>
    public static OrderItem[] CreateItems(Offer offer) => [.. offer.Items.Where(IsKnown).Select(static item => item.Selector switch
    {
        "card" => new OrderItem(OrderItemType.Card, item.Card.Id, item.Quantity),
        "chest" => new OrderItem(OrderItemType.Chest, item.Chest.Type, item.Quantity),
        _ => new OrderItem(OrderItemType.Currency, item.Currency.Type, item.Quantity),
    })];
}
