using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Metagame.Model;

/// <summary>A card as its owner has it: a view of the message that both the game and its servers keep.</summary>
public sealed class Card(Shared.Protos.Card owned, CardRarity rarity, int displayableLevel = -1, UpgradeData[]? upgradeData = null)
{
    public Card(string cardId, CardRarity rarity, int level, int amount, bool newCard, int displayableLevel = -1, UpgradeData[]? upgradeData = null)
        : this(new Shared.Protos.Card { Id = cardId, Level = level, Copies = amount, IsNew = newCard }, rarity, displayableLevel, upgradeData)
    {
    }

    public string CardId => owned.Id;

    public CardRarity Rarity { get; } = rarity;

    public int Level { get => owned.Level; set => owned.Level = value; }

    /// <summary>The level that players read.</summary>
    public int DisplayableLevel { get; set; } = displayableLevel == -1 ? owned.Level : displayableLevel;

    /// <summary>The copies owned and not yet spent.</summary>
    public int Amount { get => owned.Copies; set => owned.Copies = value; }

    /// <summary>Whether its owner has not looked at it yet.</summary>
    public bool NewCard { get => owned.IsNew; set => owned.IsNew = value; }

    /// <summary>The upgrades from level 1 on.</summary>
    public UpgradeData[] UpgradeDataByLevels { get; } = upgradeData ?? [];

    public int MaxLevel => UpgradeDataByLevels.Length;

    public bool IsAtLevelMax => Level >= MaxLevel;

    /// <summary>What the next level costs, or null beyond the last one.</summary>
    public UpgradeData? UpgradeData => UpgradeDataByLevels.ElementAtOrDefault(Level - 1);

    /// <summary>Whether the card is shown without being owned.</summary>
    public bool IsLocked => Level == 1 && Amount == 0;

    /// <summary>How many further copies its owner can use: what all levels above still take.</summary>
    public int MissingCopies => Math.Max(0, UpgradeDataByLevels.Take(MaxLevel - 1).Skip(Level - 1).Sum(static upgrade => upgrade.Copies) - Amount);

    public bool CanUpgrade => !IsAtLevelMax && UpgradeData is { } upgrade && Amount >= upgrade.Copies;

    /// <summary>Raises it by a level for the copies that it takes; what else it costs is for the caller to settle.</summary>
    public void LevelUp()
    {
        Amount -= UpgradeData?.Copies ?? 0;
        Level++;
        DisplayableLevel++;
    }
}
