using System.Globalization;
using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>What the store's orders look like, by their ids.</summary>
public sealed class OrderDataset(IEnumerable<OrderInfoData> orders) : Dataset<string, OrderInfoData>(orders, static order => order.OrderId);

/// <summary>How one of the store's orders is called and shown.</summary>
public sealed class OrderInfoData : DataAsset
{
    public string OrderId => Name;

    /// <summary>What stands before the amount: "Pouch" of 5 000 coins.</summary>
    public string OrderPrefixName { get; init; } = "";

    public required Sprite OrderSprite { get; init; }

    /// <summary>What the platform's store calls it.</summary>
    public string ProductName { get; init; } = "";

    /// <summary>The price in dollars at the platform's store; 0 for what is not sold for money.</summary>
    [AuthoredRange(0, 1000)]
    public decimal Price { get; init; }

    /// <summary>The price that is shown until the platform's store has told its own; empty for what is not sold for money.</summary>
    public string OrderPriceDollars => Price > 0 ? string.Create(CultureInfo.InvariantCulture, $"${Price}") : "";

    /// <summary>The product at the platform's store; empty for what is not sold for money.</summary>
    public string OrderProductId => Price > 0 ? OrderId : "";

    protected override string? GetDefaultReference(string key) => key == "orderSprite" ? Name : null;
}
