namespace Taloran.Shared.Rules;

/// <summary>How long the league's seasons last, and what they bring.</summary>
public static class LeagueRules
{
    public const int DaysInSeason = 4;

    /// <summary>The id, among the chests of the store, by which devices open a season's prize.</summary>
    public const int PrizeChestId = 1037;

    /// <summary>Devices let the first season begin up to a day before their player came, so that not all seasons end together.</summary>
    public const int MaxHeadStart = 24 * 60 * 60;

    public const int SecondsInSeason = DaysInSeason * 24 * 60 * 60;

    /// <summary>How many of the best win a prize.</summary>
    public const int PrizePlaces = 20;

    /// <summary>The kinds of chests that are won: the best places win the best ones, and all others the last.</summary>
    public static IReadOnlyList<string> Prizes { get; } = ["magical", "great", "gold", "silver"];

    /// <summary>The kind of chest that a place wins; the first place is 1.</summary>
    public static string GetPrize(int position) => position >= 1 && position < Prizes.Count ? Prizes[position - 1] : Prizes[^1];

    public static bool IsPrize(string chestType) => Prizes.Contains(chestType);

    /// <summary>How many prizes an account can have won so long after it was made, however devices count the seasons.</summary>
    public static int GetMaxPrizes(long seconds) => (int)((seconds + MaxHeadStart) / SecondsInSeason);

    /// <summary>How many of them can still be opened. Those of earlier seasons cannot, or a clock that was wrong once would bring hundreds.</summary>
    public static int CountAvailablePrizes(long seconds, int opened) => GetMaxPrizes(seconds) - Math.Max(opened, (int)(seconds / SecondsInSeason) - 1);
}
