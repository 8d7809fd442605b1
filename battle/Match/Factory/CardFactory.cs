using Logging;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Factory;

/// <summary>Creates cards and decks, with attributes that depend on the level.</summary>
/// <param name="upgradeFactor">The factor by which health and damage grow with each level.</param>
public sealed class CardFactory(CardDataset cardDataset, float upgradeFactor = AttributeScaling.UpgradeFactor)
{
    private const string LogTag = "CardFactory";

    public ICard? CreateCard(CardKey card) => CreateCard(card.Key, card.Level);

    /// <summary>Creates the card with the given key. Returns null if there is none.</summary>
    /// <param name="level">The card's level in the player's collection, starting at 1.</param>
    public ICard? CreateCard(string key, int level)
    {
        if (cardDataset.Find(key) is { } data)
            return CreateCard(data, level);
        Logger.LogWarn(LogTag, $"Unable to create card with key {key} (not found).");
        return null;
    }

    public ICard? CreateCard(CardData data, int level)
    {
        level += data.CardRarity.BaseLevel();
        var strength = AttributeScaling.GetMultiplier(level, upgradeFactor);
        switch (data)
        {
            case BarrackCardData card:
                var barrack = card.BarrackData;
                return new BarrackCard(
                    card, level, barrack.SpawnEntity.BaseAttributes.Multiply(strength), barrack.BaseAttributes.Multiply(strength));
            case TowerCardData card:
                return new TowerCard(card, level, card.TowerData.BaseAttributes.Multiply(strength));
            case CollectorCardData card:
                return new CollectorCard(card, level, card.CollectorData.BaseAttributes.Multiply(strength));
            case CastleCardData card:
                return new CastleCard(card, level, card.Data.BaseAttributes.Multiply(strength), card.WallData.BaseAttributes.Multiply(strength));
            default:
                Logger.LogWarn(LogTag, $"Unable to create card with key {data.Key}.");
                return null;
        }
    }

    /// <summary>Creates a card. Returns null if the key is unknown or the card has another type.</summary>
    public T? CreateCard<T>(CardKey card) where T : class, ICard => CreateCard(card) as T;

    /// <summary>Creates a card. Returns null if the key is unknown or the card has another type.</summary>
    public T? CreateCard<T>(string key, int level) where T : class, ICard => CreateCard(key, level) as T;

    /// <summary>Creates a card. Returns null if it has another type.</summary>
    public T? CreateCard<T>(CardData data, int level) where T : class, ICard => CreateCard(data, level) as T;

    public CastleCard CreateCastleCard(int level) => CreateCard<CastleCard>(cardDataset.CastleCard, level)!;

    public IEnumerable<CollectorCard> CreateCollectorCards(int level) =>
        cardDataset.OfType<CollectorCardData>().Select(data => CreateCard<CollectorCard>(data, level)!);

    /// <summary>Creates several cards. Skips unknown keys.</summary>
    public List<ICard> CreateCards(IEnumerable<CardKey> cards) => [.. cards.Select(CreateCard).OfType<ICard>()];

    /// <summary>
    /// Creates a card at the capped level. Players see the same level on all capped cards, whatever their rarity. Returns null if
    /// there is no card with this key.
    /// </summary>
    public ICard? CreateCappedCard(string key)
    {
        if (cardDataset.Find(key) is { } data)
            return CreateCappedCard(data);
        Logger.LogWarn(LogTag, $"Unable to create capped card with key {key} (not found).");
        return null;
    }

    public ICard? CreateCappedCard(CardData data) => CreateCard(data, data.CardRarity.CappedLevel());

    public CastleCard CreateCappedCastleCard() => CreateCastleCard(cardDataset.CastleCard.CardRarity.CappedLevel());

    /// <summary>Creates a deck with the chosen cards and all collectors.</summary>
    /// <param name="level">The level of the castle and the collectors.</param>
    public Deck CreateDeck(int level, IEnumerable<CardKey> cards) =>
        new([.. CreateCards(cards), .. CreateCollectorCards(level)], CreateCastleCard(level));

    /// <summary>Creates a deck with the chosen cards and all collectors, all at the capped level.</summary>
    public Deck CreateCappedDeck(IEnumerable<CardKey> cards)
    {
        var chosen = cards.Select(card => CreateCappedCard(card.Key)).OfType<ICard>();
        var collectors = cardDataset.OfType<CollectorCardData>().Select(CreateCappedCard).OfType<ICard>();
        return new([.. chosen, .. collectors], CreateCappedCastleCard());
    }

    /// <summary>Creates a deck with exactly the given cards, all at the same collection level.</summary>
    public Deck CreateFixedDeck(int level, IEnumerable<CardData> cards, CastleCardData castleCard) =>
        new([.. cards.Select(data => CreateCard(data, level)!)], CreateCard<CastleCard>(castleCard, level)!);
}
