namespace Taloran.Shared.Rules;

/// <summary>The length of the league's seasons and their prizes.</summary>
public static class LeagueRules
{
    public const int DaysInSeason = 4;

    /// <summary>Clients open the prize of a season as a store chest with this id.</summary>
    public const int PrizeChestId = 1037;

    /// <summary>
    /// The first season can start up to this many seconds before the account was created. Clients choose a random time so that the
    /// seasons of different players end at different times.
    /// </summary>
    public const int MaxHeadStart = 24 * 60 * 60;

    public const int SecondsInSeason = DaysInSeason * 24 * 60 * 60;

    /// <summary>The number of places that win a prize.</summary>
    public const int PrizePlaces = 20;

    /// <summary>
    /// The types of chests that players can win, best first. The first places win one each in this order, and all other winners get
    /// the last one.
    /// </summary>
    public static IReadOnlyList<string> Prizes { get; } = ["magical", "great", "gold", "silver"];

    /// <summary>Returns the type of chest for a place. The first place is 1.</summary>
    public static string GetPrize(int position) => position >= 1 && position < Prizes.Count ? Prizes[position - 1] : Prizes[^1];

    public static bool IsPrize(string chestType) => Prizes.Contains(chestType);

    /// <summary>Returns the maximum number of prizes that a player can have won, given the age of the account in seconds.</summary>
    public static int GetMaxPrizes(long seconds) => (int)((seconds + MaxHeadStart) / SecondsInSeason);

    /// <summary>
    /// Returns how many prizes a player can still open, which is at most two. Older prizes expire. Otherwise, a clock that was once
    /// wrong could yield hundreds of prizes.
    /// </summary>
    public static int CountAvailablePrizes(long seconds, int opened) => GetMaxPrizes(seconds) - Math.Max(opened, (int)(seconds / SecondsInSeason) - 1);
}
