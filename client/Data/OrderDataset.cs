using System.Globalization;
using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The names and images of the store's orders, by id.</summary>
public sealed class OrderDataset(IEnumerable<OrderInfoData> orders) : Dataset<string, OrderInfoData>(orders, static order => order.OrderId);

/// <summary>The name and image of one of the store's orders.</summary>
public sealed class OrderInfoData : DataAsset
{
    public string OrderId => Name;

    /// <summary>The text in front of the amount: "Pouch" of 5 000 coins.</summary>
    public string OrderPrefixName { get; init; } = "";

    public required Sprite OrderSprite { get; init; }

    /// <summary>The product's name in the platform's store.</summary>
    public string ProductName { get; init; } = "";

    /// <summary>The price in the platform's store, in dollars. 0 if the order is not sold for money.</summary>
    [AuthoredRange(0, 1000)]
    public decimal Price { get; init; }

    /// <summary>The price that is shown until the platform's store has returned its own. Empty if the order is not sold for money.</summary>
    public string OrderPriceDollars => Price > 0 ? string.Create(CultureInfo.InvariantCulture, $"${Price}") : "";

    /// <summary>The product's id in the platform's store. Empty if the order is not sold for money.</summary>
    public string OrderProductId => Price > 0 ? OrderId : "";

    protected override string? GetDefaultReference(string key) => key == "orderSprite" ? Name : null;
}
