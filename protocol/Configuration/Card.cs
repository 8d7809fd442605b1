using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Metagame.Model;

/// <summary>A card as its owner has it.</summary>
public sealed class Card(string cardId, CardRarity rarity, int level, int amount, bool newCard, int displayableLevel = -1, UpgradeData[]? upgradeData = null)
{
    public string CardId { get; } = cardId;

    public CardRarity Rarity { get; } = rarity;

    public int Level { get; set; } = level;

    /// <summary>The level that players read.</summary>
    public int DisplayableLevel { get; set; } = displayableLevel == -1 ? level : displayableLevel;

    /// <summary>The copies owned and not yet spent.</summary>
    public int Amount { get; set; } = amount;

    /// <summary>Whether its owner has not looked at it yet.</summary>
    public bool NewCard { get; set; } = newCard;

    /// <summary>The upgrades from level 1 on.</summary>
    public UpgradeData[] UpgradeDataByLevels { get; } = upgradeData ?? [];

    public int MaxLevel => UpgradeDataByLevels.Length;

    public bool IsAtLevelMax => Level >= MaxLevel;

    /// <summary>What the next level costs, or null beyond the last one.</summary>
    public UpgradeData? UpgradeData => UpgradeDataByLevels.ElementAtOrDefault(Level - 1);

    /// <summary>Whether the card is shown without being owned.</summary>
    public bool IsLocked => Level == 1 && Amount == 0;

    public bool CanUpgrade => !IsAtLevelMax && UpgradeData is { } upgrade && Amount >= upgrade.Copies;
}
