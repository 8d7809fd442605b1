namespace Taloran.Client.Metagame.Model;

/// <summary>A store item with a price in coins or gems.</summary>
/// <param name="Prices">The price in each arena, starting from arena 1.</param>
public sealed record OrderData(string OrderId, IReadOnlyList<OrderPrice> Prices, IReadOnlyList<OrderItem> Items)
{
    /// <summary>Returns the price in an arena. The last price also applies to all arenas after it.</summary>
    public OrderPrice GetPrice(int arena) => Prices[Math.Clamp(arena, 1, Prices.Count) - 1];
}

/// <summary>An in-app purchase.</summary>
public sealed record IapData(string ProductId, IReadOnlyList<OrderItem> Items);

/// <summary>A price in coins or gems. If the stock is limited, the price rises with each unit sold.</summary>
public readonly record struct OrderPrice(int Soft, int Hard, int Stock = 0, int MaxStock = 0)
{
    public int SoftPrice => (MaxStock - Stock + 1) * Soft;

    public int HardPrice => (MaxStock - Stock + 1) * Hard;
}
