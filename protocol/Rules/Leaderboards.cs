using Engine;

namespace Taloran.Shared.Rules;

/// <summary>The names of leaderboards in messages. One ranks all players, and each country has one that is named after its code.</summary>
public static class Leaderboards
{
    public const string Global = "global";

    /// <summary>The country of players whose device does not report one.</summary>
    public const string UnknownCountry = Region.Unknown;
}
