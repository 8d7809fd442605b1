using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Metagame.Model;

/// <summary>A player's card. Wraps the protobuf message that clients and servers store.</summary>
public sealed class Card(Shared.Protos.Card owned, CardRarity rarity, int displayableLevel = -1, UpgradeData[]? upgradeData = null)
{
    public Card(string cardId, CardRarity rarity, int level, int amount, bool newCard, int displayableLevel = -1, UpgradeData[]? upgradeData = null)
        : this(new Shared.Protos.Card { Id = cardId, Level = level, Copies = amount, IsNew = newCard }, rarity, displayableLevel, upgradeData)
    {
    }

    public string CardId => owned.Id;

    public CardRarity Rarity { get; } = rarity;

    public int Level { get => owned.Level; set => owned.Level = value; }

    public int DisplayableLevel { get; set; } = displayableLevel == -1 ? owned.Level : displayableLevel;

    /// <summary>The copies that the player owns and has not spent yet.</summary>
    public int Amount { get => owned.Copies; set => owned.Copies = value; }

    /// <summary>Whether the player has not looked at the card yet.</summary>
    public bool NewCard { get => owned.IsNew; set => owned.IsNew = value; }

    /// <summary>The upgrades, starting from level 1.</summary>
    public UpgradeData[] UpgradeDataByLevels { get; } = upgradeData ?? [];

    public int MaxLevel => UpgradeDataByLevels.Length;

    public bool IsAtLevelMax => Level >= MaxLevel;

    /// <summary>The cost of the next level. Usually set even at the highest level, so check <see cref="IsAtLevelMax"/> first.</summary>
    public UpgradeData? UpgradeData => UpgradeDataByLevels.ElementAtOrDefault(Level - 1);

    /// <summary>Whether the player does not own the card yet.</summary>
    public bool IsLocked => Level == 1 && Amount == 0;

    /// <summary>How many more copies the player needs to reach the highest level.</summary>
    public int MissingCopies => Math.Max(0, UpgradeDataByLevels.Take(MaxLevel - 1).Skip(Level - 1).Sum(static upgrade => upgrade.Copies) - Amount);

    public bool CanUpgrade => !IsAtLevelMax && UpgradeData is { } upgrade && Amount >= upgrade.Copies;

    /// <summary>Raises the card by one level and spends the copies for that. The caller must deduct all other costs.</summary>
    public void LevelUp()
    {
        Amount -= UpgradeData?.Copies ?? 0;
        Level++;
        DisplayableLevel++;
    }
}
