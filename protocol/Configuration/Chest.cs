using Engine.Content;
using Taloran.Client.Metagame.Config;

namespace Taloran.Client.Metagame.Model;

/// <summary>A kind of chest as one arena gives it.</summary>
/// <param name="ChestId">The kind, such as "gold".</param>
/// <param name="DelayToOpen">The time from unlocking to opening.</param>
/// <param name="RarityProbabilities">For each rarity, among how many cards one of it is certain; 0 promises none.</param>
public sealed record Chest(string ChestId, TimeSpan DelayToOpen, int TotalCards, MinMax HardReward, MinMax SoftReward, IReadOnlyList<int>? RarityProbabilities)
{
    /// <summary>How many cards of a rarity are certain to be in the chest.</summary>
    public int GetGuaranteedCards(int rarity) => RarityProbabilities?.ElementAtOrDefault(rarity) is > 0 and var chance ? TotalCards / chance : 0;
}

/// <summary>A range that includes both ends.</summary>
[AuthoredOrder(nameof(Min), nameof(Max))]
public readonly record struct MinMax([AuthoredRange(0, EconomyLimits.MaxAmount)] int Min, [AuthoredRange(0, EconomyLimits.MaxAmount)] int Max);
