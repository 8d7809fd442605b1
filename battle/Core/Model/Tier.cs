namespace Taloran.Shared.Game.Model;

/// <summary>How far a side's research has come; cards ask for a tier before they can be built.</summary>
public enum Tier
{
    Tier1 = 1,
    Tier2,
    Tier3,
}

public static class TierExtensions
{
    /// <summary>The tier that follows, or the same one when there is none.</summary>
    public static Tier Next(this Tier tier) => Enum.IsDefined(tier + 1) ? tier + 1 : tier;
}
