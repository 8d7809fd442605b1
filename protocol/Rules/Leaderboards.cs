using Engine;

namespace Taloran.Shared.Rules;

/// <summary>The names of leaderboards in messages: one ranks everybody, and each country has its own under its code.</summary>
public static class Leaderboards
{
    public const string Global = "global";

    /// <summary>The country of players whose device names none.</summary>
    public const string UnknownCountry = Region.Unknown;
}
