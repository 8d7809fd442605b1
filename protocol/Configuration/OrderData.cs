namespace Taloran.Client.Metagame.Model;

/// <summary>Something on sale for the game's own currencies.</summary>
/// <param name="Prices">The prices by arena, arena 1 first.</param>
public sealed record OrderData(string OrderId, IReadOnlyList<OrderPrice> Prices, IReadOnlyList<OrderItem> Items)
{
    /// <summary>The price in an arena; the last one holds for all beyond.</summary>
    public OrderPrice GetPrice(int arena) => Prices[Math.Clamp(arena, 1, Prices.Count) - 1];
}

/// <summary>Something on sale for money.</summary>
public sealed record IapData(string ProductId, IReadOnlyList<OrderItem> Items);

/// <summary>A price that grows with every unit that was bought.</summary>
public readonly record struct OrderPrice(int Soft, int Hard, int Stock = 0, int MaxStock = 0)
{
    public int SoftPrice => (MaxStock - Stock + 1) * Soft;

    public int HardPrice => (MaxStock - Stock + 1) * Hard;
}
