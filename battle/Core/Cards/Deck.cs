using System.Collections;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>The cards that a team brings into a battle. Enumerating a deck returns all cards except the castle card.</summary>
public class Deck : IEnumerable<ICard>
{
    private readonly List<ICard> _cards;
    private readonly Dictionary<string, ICard> _cardsByKey;

    /// <param name="cards">At least one card, without duplicates.</param>
    public Deck(List<ICard> cards, CastleCard castleCard)
    {
        CastleCard = castleCard;
        _cards = cards;
        _cardsByKey = cards.ToDictionary(static card => card.Key);
        MaxTier = cards.Max(static card => card.RequiredTier);
        BuildingCards = [.. cards.OfType<ICard<BuildingCardData>>()];
        BarrackCards = [.. cards.OfType<BarrackCard>()];
        CollectorCards = [.. cards.OfType<CollectorCard>()];
        TowerCards = [.. cards.OfType<TowerCard>()];
    }

    public CastleCard CastleCard { get; }

    public IReadOnlyList<ICard> Cards => _cards;

    public IReadOnlyList<ICard<BuildingCardData>> BuildingCards { get; }

    public IReadOnlyList<BarrackCard> BarrackCards { get; }

    public IReadOnlyList<CollectorCard> CollectorCards { get; }

    public IReadOnlyList<TowerCard> TowerCards { get; }

    /// <summary>The highest tier that any of the cards requires.</summary>
    public Tier MaxTier { get; }

    public IEnumerator<ICard> GetEnumerator() => _cards.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Returns the card with the given key, which must be in the deck.</summary>
    public ICard GetCard(string key) => _cardsByKey[key];

    /// <summary>Returns the card with the given key, or null if it has another type. The key must be in the deck.</summary>
    public T? GetCard<T>(string key) where T : class, ICard => GetCard(key) as T;

    /// <summary>Returns the first card whose barracks produces the given troop.</summary>
    public BarrackCard GetBarrackCard(TroopData data) => BarrackCards.First(card => card.CardData.BarrackData.SpawnEntity == data);

    public BarrackCard GetBarrackCard(BarrackData data) => BarrackCards.First(card => card.CardData.BarrackData == data);

    public CollectorCard GetCollectorCard(CollectorData data) => CollectorCards.First(card => card.CardData.CollectorData == data);

    public TowerCard GetTowerCard(TowerData data) => TowerCards.First(card => card.CardData.TowerData == data);

    public TroopAttributes GetTroopAttributes(TroopData data) => GetBarrackCard(data).TroopAttributes;

    public TroopAttributes GetTroopAttributes(BarrackData data) => GetBarrackCard(data).TroopAttributes;

    public BarrackAttributes GetBarrackAttributes(BarrackData data) => GetBarrackCard(data).BarrackAttributes;

    public CollectorAttributes GetCollectorAttributes(CollectorData data) => GetCollectorCard(data).Attributes;

    public TowerAttributes GetTowerAttributes(TowerData data) => GetTowerCard(data).Attributes;

    public CastleAttributes GetCastleAttributes() => CastleCard.Attributes;
}
