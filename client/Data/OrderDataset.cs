using System.Globalization;
using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The names and images of store items, by id.</summary>
public sealed class OrderDataset(IEnumerable<OrderInfoData> orders) : Dataset<string, OrderInfoData>(orders, static order => order.OrderId);

/// <summary>The name and image of a store item.</summary>
public sealed class OrderInfoData : DataAsset
{
    public string OrderId => Name;

    /// <summary>The first word of the title, such as "Bucket" in "Bucket of 1 200 Gems".</summary>
    public string OrderPrefixName { get; init; } = "";

    public required Sprite OrderSprite { get; init; }

    /// <summary>The product's name in the app store.</summary>
    public string ProductName { get; init; } = "";

    /// <summary>The price in the app store, in dollars. 0 if the item is not sold for real money.</summary>
    [AuthoredRange(0, 1000)]
    public decimal Price { get; init; }

    /// <summary>The price in dollars as a string. Empty if the item is not sold for real money.</summary>
    public string OrderPriceDollars => Price > 0 ? string.Create(CultureInfo.InvariantCulture, $"${Price}") : "";

    /// <summary>The product's id in the app store. Empty if the item is not sold for real money.</summary>
    public string OrderProductId => Price > 0 ? OrderId : "";

    protected override string? GetDefaultReference(string key) => key == "orderSprite" ? Name : null;
}
