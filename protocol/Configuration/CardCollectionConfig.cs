using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>The rarity of each card, and the cost of upgrades.</summary>
public sealed class CardCollectionConfig
{
    private Dictionary<string, CardRarity> _cardRarities = [];
    private Dictionary<CardRarity, UpgradeData[]> _upgradeDataByRarity = [];
    private SoftToHardConverter _converter;

    public void UpdateConfig(JObject collection)
    {
        var cards = collection.Get<JObject>("cards")!;
        var rarities = collection.Get<JObject[]>("rarities")!;
        var price = collection.Get<JObject>("softToHard")!;
        var cardRarities = cards.Properties().ToDictionary(static card => card.Name, static card => (CardRarity)((JObject)card.Value).Get<int>("rarity"));
        var upgrades = CardRarities.All.Where(static rarity => rarity != CardRarity.None)
            .ToDictionary(static rarity => rarity, rarity => ReadUpgrades(rarities[(int)rarity]));
        _converter = new SoftToHardConverter(price.Get<int>("min"), price.Get<float>("multiplier"), price.Get<float>("expMultiplier"));
        (_cardRarities, _upgradeDataByRarity) = (cardRarities, upgrades);
    }

    public IEnumerable<string> GetAllCardIds() => _cardRarities.Keys;

    /// <summary>
    /// Whether the configuration contains a card. Accounts may also have cards that were removed or come from a newer server.
    /// </summary>
    public bool Contains(string cardId) => GetCardRarityById(cardId) != CardRarity.None;

    public CardRarity GetCardRarityById(string cardId) => _cardRarities.GetValueOrDefault(cardId, CardRarity.None);

    public string GetCardRarityStringById(string cardId) => RarityToString(GetCardRarityById(cardId));

    public static string RarityToString(CardRarity rarity) => Enum.GetName(rarity) ?? "";

    /// <summary>Returns the level that players see. Rarer cards start at a higher level.</summary>
    public int GetDisplayableLevel(string cardId, int level) => level + GetCardRarityById(cardId).BaseLevel();

    /// <summary>Returns the upgrades for a rarity, starting from level 1, or null if it has none.</summary>
    public UpgradeData[]? GetUpgradeDataByRarity(CardRarity rarity) => _upgradeDataByRarity.GetValueOrDefault(rarity);

    public UpgradeData[]? GetUpgradeDataByCardKey(string cardId) => GetUpgradeDataByRarity(GetCardRarityById(cardId));

    /// <summary>Returns a player's card with its rarity, displayed level and upgrades.</summary>
    public Card CreateCard(Shared.Protos.Card owned) =>
        new(owned, GetCardRarityById(owned.Id), GetDisplayableLevel(owned.Id, owned.Level), GetUpgradeDataByCardKey(owned.Id));

    /// <summary>Returns how many gems replace the given number of missing coins.</summary>
    public int ConvertSoftToHard(int soft) => _converter.Evaluate(soft);

    /// <summary>Returns how many gems an upgrade costs a player with the given number of coins, or 0 if the coins are enough.</summary>
    public int GetHardCost(UpgradeData upgrade, int soft) => soft >= upgrade.SoftCost ? 0 : ConvertSoftToHard(upgrade.SoftCost - soft);

    private static UpgradeData[] ReadUpgrades(JObject rarity) =>
        [.. rarity.Get<JObject[]>("upgrades")!.Select(static step =>
            new UpgradeData(step.Get<int>("copies"), step.Get<int>("soft"), step.Get<int>("experience")))];
}

/// <summary>The cost of a card's next level, and the experience that it gives.</summary>
public sealed record UpgradeData(int Copies, int SoftCost, int GivenExperience);

/// <summary>Converts coins to gems.</summary>
public readonly record struct SoftToHardConverter(int MinValue, float Multiplier, float ExpMultiplier)
{
    public int Evaluate(int soft) => Math.Max(MinValue, (int)MathF.Ceiling((float)(Math.Exp(Math.Log10(soft) * ExpMultiplier) * Multiplier)));
}
