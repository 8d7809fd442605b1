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

    private const decimal First = 3;

    // Stores only ask for the latest orders, which a crash has left open.
    private const int MaxPaid = 100;

    private readonly JsonFile<Account> _file = new(host, "play_money_purse.json");

    /// <summary>What is left, in dollars.</summary>
    public decimal Left => LeftIn(Read());

    /// <summary>Pays the price of an order; answers whether there was enough, and whether it could be written down.</summary>
    /// <param name="order">The id of the order.</param>
    public bool TryTake(decimal price, string order)
    {
        var account = Read();
        return price <= LeftIn(account) && _file.Write(account with { Spent = account.Spent + price, Paid = [.. account.Paid.TakeLast(MaxPaid - 1), order] });
    }

    /// <summary>Whether the price of an order was taken and not given back.</summary>
    public bool HasPaid(string order) => Read().Paid.Contains(order);

    /// <summary>Gives the price of an order back, if it was taken; answers whether that could be written down. Idempotent.</summary>
    public bool GiveBack(decimal price, string order)
    {
        var account = Read();
        return !account.Paid.Contains(order) || _file.Write(account with { Spent = account.Spent - price, Paid = [.. account.Paid.Where(paid => paid != order)] });
    }

    private static decimal LeftIn(Account account) => GetIncome(account) - account.Spent;

    private static decimal GetIncome(Account account) => First + EachWeek * Math.Floor((decimal)(AppDateTime.UtcNow - account.Since!.Value).TotalDays / 7);

    private Account Read()
    {
        var (account, now) = (_file.Read(), AppDateTime.UtcNow);
        // Clock sanity: a clock that ran ahead must not delay the next money, nor that which was spent in advance.
        var right = account with { Since = account.Since is { } since && since <= now ? since : now };
        right = right with { Spent = Math.Min(right.Spent, GetIncome(right)) };
        if (right != account)
            _file.Write(right);
        return right;
    }

    private sealed record Account
    {
        public DateTime? Since { get; init; }

        public decimal Spent { get; init; }

        /// <summary>The latest orders that were paid for.</summary>
        public string[] Paid { get; init; } = [];
    }
}
