using Engine;

namespace Qel.Modules.Device;

/// <summary>
/// The play money that a player has: a little to begin with and a little more each week, so that what it buys stays worth
/// something. All stores of the device take it from here.
/// </summary>
public sealed class Purse(EngineHost host)
{
    /// <summary>The dollars that come every week.</summary>
    public const decimal EachWeek = 1;

    private const decimal StartingMoney = 3;

    // Stores only ask for the latest orders, which a crash has left open.
    private const int MaxPaidOrders = 100;

    private readonly JsonFile<PurseData> _file = new(host, "play_money_purse.json");

    /// <summary>What is left, in dollars.</summary>
    public decimal Left => GetBalance(Read());

    /// <summary>Pays the price of an order; answers whether there was enough, and whether it could be written down.</summary>
    /// <param name="order">The id of the order.</param>
    public bool TryTake(decimal price, string order)
    {
        var data = Read();
        return price <= GetBalance(data) && _file.Write(data with { Spent = data.Spent + price, Paid = [.. data.Paid.TakeLast(MaxPaidOrders - 1), order] });
    }

    /// <summary>Whether the price of an order was taken and not given back.</summary>
    public bool HasPaid(string order) => Read().Paid.Contains(order);

    /// <summary>Gives the price of an order back, if it was taken; answers whether that could be written down. Idempotent.</summary>
    public bool GiveBack(decimal price, string order)
    {
        var data = Read();
        return !data.Paid.Contains(order) || _file.Write(data with { Spent = data.Spent - price, Paid = [.. data.Paid.Where(paid => paid != order)] });
    }

    private static decimal GetBalance(PurseData data) => GetIncome(data) - data.Spent;

    private static decimal GetIncome(PurseData data) => StartingMoney + EachWeek * Math.Floor((decimal)(AppDateTime.UtcNow - data.Since!.Value).TotalDays / 7);

    private PurseData Read()
    {
        var (data, now) = (_file.Read(), AppDateTime.UtcNow);
        // Clock sanity: a clock that ran ahead must not delay the next money, nor that which was spent in advance.
        var corrected = data with { Since = data.Since is { } since && since <= now ? since : now };
        corrected = corrected with { Spent = Math.Min(corrected.Spent, GetIncome(corrected)) };
        if (corrected != data)
            _file.Write(corrected);
        return corrected;
    }

    private sealed record PurseData
    {
        public DateTime? Since { get; init; }

        public decimal Spent { get; init; }

        /// <summary>The latest orders that were paid for.</summary>
        public string[] Paid { get; init; } = [];
    }
}
