namespace Taloran.Shared.Rules;

/// <summary>How long the league's seasons last, and what they bring.</summary>
public static class LeagueRules
{
    public const int DaysInSeason = 4;

    private const int SecondsInSeason = DaysInSeason * 24 * 60 * 60;

    // The best places win the best chests, and all others the last one.
    private static readonly string[] Prizes = ["magical", "great", "gold", "silver"];

    /// <summary>The kind of chest that a place wins; the first place is 1.</summary>
    public static string GetPrize(int position) => position >= 1 && position < Prizes.Length ? Prizes[position - 1] : Prizes[^1];

    public static bool IsPrize(string chestType) => Prizes.Contains(chestType);

    /// <summary>How many prizes an account can have won so long after it was made, however devices count the seasons.</summary>
    public static long CountPrizes(long seconds) => 1 + seconds / SecondsInSeason;
}
