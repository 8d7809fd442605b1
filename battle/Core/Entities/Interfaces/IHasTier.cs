using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A team's research.</summary>
public interface IHasTier : IHasTeam
{
    Tier Tier { get; set; }

    /// <summary>The highest tier that the team can make use of.</summary>
    Tier MaxTier { get; }

    /// <summary>The tier that is being researched, or the current one if there is no research.</summary>
    Tier RequestedTier { get; set; }

    /// <summary>How long the current research has taken so far, in seconds.</summary>
    float TierUpgradeTime { get; set; }

    float TierUpgradeDuration { get; }

    Resource TierUpgradeCost { get; }

    ITrigger OnTierUpgrade { get; }

    ITrigger OnTierUpgradeStart { get; }
}

public static class HasTierExtensions
{
    public static bool HasTier(this IHasTier owner, Tier tier) => owner.Tier >= tier;

    public static bool UpgradingTier(this IHasTier owner) => owner.Tier < owner.RequestedTier;

    public static bool MaxedTier(this IHasTier owner) => owner.Tier >= owner.MaxTier;

    /// <summary>Returns the progress of the research, from 0 to 1.</summary>
    public static float TierUpgradeRatio(this IHasTier owner) => owner.TierUpgradeTime / owner.TierUpgradeDuration;

    /// <summary>Returns the tier to research next. At the highest tier, returns the current one.</summary>
    public static Tier NextTier(this IHasTier owner)
    {
        var next = owner.Tier.Next();
        return next < owner.MaxTier ? next : owner.MaxTier;
    }
}
