using Logging;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Factory;

/// <summary>Makes cards at the levels of a collection, and decks of them.</summary>
/// <param name="upgradeFactor">What each further level multiplies health and damage by.</param>
public sealed class CardFactory(CardDataset cardDataset, float upgradeFactor = AttributeScaling.UpgradeFactor)
{
    private const string LogTag = "CardFactory";

    public ICard? CreateCard(CardKey card) => CreateCard(card.Key, card.Level);

    /// <summary>The card with a key, or null when there is none.</summary>
    /// <param name="level">The level in the player's collection, from 1.</param>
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

    /// <summary>The card if it is of this kind, else null.</summary>
    public T? CreateCard<T>(CardKey card) where T : class, ICard => CreateCard(card) as T;

    /// <summary>The card if it is of this kind, else null.</summary>
    public T? CreateCard<T>(string key, int level) where T : class, ICard => CreateCard(key, level) as T;

    /// <summary>The card if it is of this kind, else null.</summary>
    public T? CreateCard<T>(CardData data, int level) where T : class, ICard => CreateCard(data, level) as T;

    public CastleCard CreateCastleCard(int level) => CreateCard<CastleCard>(cardDataset.CastleCard, level)!;

    public IEnumerable<CollectorCard> CreateCollectorCards(int level) =>
        cardDataset.OfType<CollectorCardData>().Select(data => CreateCard<CollectorCard>(data, level)!);

    /// <summary>The cards of all keys that name one.</summary>
    public List<ICard> CreateCards(IEnumerable<CardKey> cards) => [.. cards.Select(CreateCard).OfType<ICard>()];

    /// <summary>The card at the level at which cards of all rarities are equal, or null when there is none.</summary>
    public ICard? CreateCappedCard(string key)
    {
        if (cardDataset.Find(key) is { } data)
            return CreateCappedCard(data);
        Logger.LogWarn(LogTag, $"Unable to create capped card with key {key} (not found).");
        return null;
    }

    public ICard? CreateCappedCard(CardData data) => CreateCard(data, data.CardRarity.CappedLevel());

    public CastleCard CreateCappedCastleCard() => CreateCastleCard(cardDataset.CastleCard.CardRarity.CappedLevel());

    /// <summary>A player's deck: the chosen cards and all collectors.</summary>
    /// <param name="level">The level of the castle and the collectors.</param>
    public Deck CreateDeck(int level, IEnumerable<CardKey> cards) =>
        new([.. CreateCards(cards), .. CreateCollectorCards(level)], CreateCastleCard(level));

    /// <summary>A deck in which every card has the level at which all rarities are equal.</summary>
    public Deck CreateCappedDeck(IEnumerable<CardKey> cards)
    {
        var chosen = cards.Select(card => CreateCappedCard(card.Key)).OfType<ICard>();
        var collectors = cardDataset.OfType<CollectorCardData>().Select(CreateCappedCard).OfType<ICard>();
        return new([.. chosen, .. collectors], CreateCappedCastleCard());
    }

    /// <summary>A deck of exactly these cards, all at one level.</summary>
    public Deck CreateFixedDeck(int level, IEnumerable<CardData> cards, CastleCardData castleCard) =>
        new([.. cards.Select(data => CreateCard(data, level)!)], CreateCard<CastleCard>(castleCard, level)!);
}
