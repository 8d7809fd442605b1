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

    /// <summary>How well a bot of one difficulty plays. Chances lie between 0 and 1, times are seconds of the battle.</summary>
    public sealed class StrategyData
    {
        [Authored]
        public BotProfile.DifficultyLevel Level { get; init; }

        /// <summary>A terrain's troops move on only in at least this number.</summary>
        [Authored(Optional = true)]
        public int MinTroopsToMove { get; init; } = 2;

        [Authored(Optional = true)]
        public float DecisionInterval { get; init; } = 1;

        /// <summary>Below 1 the bot's passive income comes faster than a player's, above 1 slower.</summary>
        [Authored]
        public UniformFloatRange ResourceCollectionBonusFactor { get; init; } = new();

        /// <summary>Drawn once for a battle.</summary>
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

        /// <summary>The chance that new troops appear where others already are.</summary>
        [Authored, AuthoredRange(0, 1)]
        public float ReinforceArmyChance { get; init; }

        [Authored]
        public TierUpgradeTime[] TierUpgrades { get; init; } = [];

        /// <summary>Before this the bot does nothing at all.</summary>
        [Authored]
        public UniformRange StartTime { get; init; } = new();

        [Authored]
        public UniformRange UpgradeEconomyTime { get; init; } = new();
    }

    /// <summary>When a tier is worth saving for at the earliest.</summary>
    public sealed class TierUpgradeTime
    {
        [Authored]
        public Tier Tier { get; init; }

        [Authored]
        public UniformRange Time { get; init; } = new();
    }

    /// <summary>A build order and how often it is chosen.</summary>
    public sealed class OpeningData
    {
        [Authored]
        public OpeningDecision[] Order { get; init; } = [];

        [Authored(Optional = true)]
        public int Weight { get; init; } = 1;
    }
}
