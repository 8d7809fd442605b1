using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A side's research.</summary>
public interface IHasTier : IHasTeam
{
    Tier Tier { get; set; }

    /// <summary>The highest tier that is of any use to the side.</summary>
    Tier MaxTier { get; }

    /// <summary>The tier that is being researched, or the one already reached.</summary>
    Tier RequestedTier { get; set; }

    /// <summary>The seconds spent on the research that is under way.</summary>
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

    /// <summary>How much of the research is done, from 0 to 1.</summary>
    public static float TierUpgradeRatio(this IHasTier owner) => owner.TierUpgradeTime / owner.TierUpgradeDuration;

    /// <summary>The tier to research next, which is the current one at the top.</summary>
    public static Tier NextTier(this IHasTier owner)
    {
        var next = owner.Tier.Next();
        return next < owner.MaxTier ? next : owner.MaxTier;
    }
}
