using Engine.Content;
using Taloran.Client.Metagame.Config;

namespace Taloran.Client.Metagame.Model;

/// <summary>A type of chest in one arena.</summary>
/// <param name="ChestId">The type, such as "gold".</param>
/// <param name="DelayToOpen">How long the chest takes to unlock.</param>
/// <param name="RarityProbabilities">
/// A number for each rarity: 20 means one in 20 cards, and 0 means none. Common cards fill the rest of the chest.
/// </param>
public sealed record Chest(string ChestId, TimeSpan DelayToOpen, int TotalCards, MinMax HardReward, MinMax SoftReward, IReadOnlyList<int>? RarityProbabilities)
{
    /// <summary>Returns the minimum number of rare, epic or legendary cards in the chest.</summary>
    public int GetGuaranteedCards(int rarity) => RarityProbabilities?.ElementAtOrDefault(rarity) is > 0 and var chance ? TotalCards / chance : 0;
}

/// <summary>A range that includes both ends.</summary>
[AuthoredOrder(nameof(Min), nameof(Max))]
public readonly record struct MinMax([AuthoredRange(0, EconomyLimits.MaxAmount)] int Min, [AuthoredRange(0, EconomyLimits.MaxAmount)] int Max);
