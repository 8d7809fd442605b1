using Engine;

namespace Qel.Modules.Device;

/// <summary>
/// The player's play money: a small amount at first, and a little more each week. It is limited so that purchases keep their value.
/// All stores of the device use the same purse.
/// </summary>
public sealed class Purse(EngineHost host)
{
    /// <summary>The amount that is added each week, in dollars.</summary>
    public const decimal EachWeek = 1;

    private const decimal StartingMoney = 3;

    // The number of paid orders to keep. Stores only ask about recent ones.
    private const int MaxPaidOrders = 100;

    private readonly JsonFile<PurseData> _file = new(host, "play_money_purse.json");

    /// <summary>The remaining money, in dollars.</summary>
    public decimal Left => GetBalance(Read());

    /// <summary>Pays for an order. Returns false if there is not enough money, or if the payment could not be saved.</summary>
    /// <param name="order">The id of the order.</param>
    public bool TryTake(decimal price, string order)
    {
        var data = Read();
        return price <= GetBalance(data) && _file.Write(data with { Spent = data.Spent + price, Paid = [.. data.Paid.TakeLast(MaxPaidOrders - 1), order] });
    }

    /// <summary>Returns whether an order has been paid for and not refunded.</summary>
    public bool HasPaid(string order) => Read().Paid.Contains(order);

    /// <summary>Refunds an order if it has been paid for. Returns false if this could not be saved. Idempotent.</summary>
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
        // If the clock was set back, the start date may be in the future, and the balance negative. Corrects both.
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

        /// <summary>The ids of the latest orders that were paid for.</summary>
        public string[] Paid { get; init; } = [];
    }
}
