using Engine.Content;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Bots;

public sealed partial class SmartBotBehaviour
{
    /// <summary>A step of a build order.</summary>
    public enum OpeningDecision
    {
        Protect,
        GrowArmy,
        GrowEconomy,
        UpgradeEconomy,
        UpgradeTier,
    }

    /// <summary>
    /// The strategy of bots at one difficulty level. Chances are between 0 and 1. Times are in seconds since the start of the
    /// battle.
    /// </summary>
    public sealed class StrategyData
    {
        [Authored]
        public BotProfile.DifficultyLevel Level { get; init; }

        /// <summary>The troops on a terrain only advance if there are at least this many.</summary>
        [Authored(Optional = true)]
        public int MinTroopsToMove { get; init; } = 2;

        [Authored(Optional = true)]
        public float DecisionInterval { get; init; } = 1;

        /// <summary>A factor for the interval of the bot's regular income. Below 1, the bot earns faster than a player.</summary>
        [Authored]
        public UniformFloatRange ResourceCollectionBonusFactor { get; init; } = new();

        /// <summary>The chance that the bot tries to build a collector. One value from this range is chosen per battle.</summary>
        [Authored]
        public UniformFloatRange GrowEconomyChance { get; init; } = new();

        [Authored, AuthoredRange(0, 1)]
        public float UpgradeEconomyChance { get; init; }

        [Authored, AuthoredRange(0, 1)]
        public float GrowArmyChance { get; init; }

        [Authored, AuthoredRange(0, 1)]
        public float ProtectChance { get; init; }

        [Authored, AuthoredRange(0, 1)]
        public float MoveArmyChance { get; init; }

        [Authored, AuthoredRange(0, 1)]
        public float DefendChance { get; init; }

        [Authored, AuthoredRange(0, 1)]
        public float RecoverChance { get; init; }

        [Authored, AuthoredRange(0, 1)]
        public float CounterChance { get; init; }

        /// <summary>The chance that new troops are trained where the bot already has the most barracks and troops.</summary>
        [Authored, AuthoredRange(0, 1)]
        public float ReinforceArmyChance { get; init; }

        [Authored]
        public TierUpgradeTime[] TierUpgrades { get; init; } = [];

        /// <summary>Before this time, the bot gives no orders. It may still send messages.</summary>
        [Authored]
        public UniformRange StartTime { get; init; } = new();

        [Authored]
        public UniformRange UpgradeEconomyTime { get; init; } = new();
    }

    /// <summary>When the bot starts saving for a tier. It starts sooner if its deck has no troops for the current tier.</summary>
    public sealed class TierUpgradeTime
    {
        [Authored]
        public Tier Tier { get; init; }

        [Authored]
        public UniformRange Time { get; init; } = new();
    }

    /// <summary>A build order and its weight in the random choice.</summary>
    public sealed class OpeningData
    {
        [Authored]
        public OpeningDecision[] Order { get; init; } = [];

        [Authored(Optional = true)]
        public int Weight { get; init; } = 1;
    }
}
