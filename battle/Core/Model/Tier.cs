namespace Taloran.Shared.Game.Model;

/// <summary>The stage of a team's research. Each card requires a certain tier.</summary>
public enum Tier
{
    Tier1 = 1,
    Tier2,
    Tier3,
}

public static class TierExtensions
{
    /// <summary>Returns the next tier, or the same one if it is the last.</summary>
    public static Tier Next(this Tier tier) => Enum.IsDefined(tier + 1) ? tier + 1 : tier;
}
