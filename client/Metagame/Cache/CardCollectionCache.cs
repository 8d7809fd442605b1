using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Card = Taloran.Client.Metagame.Model.Card;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's cards, and the deck that goes into battle.</summary>
public sealed class CardCollectionCache(CardCollectionConfig cardCollectionConfig, PlayerConfig playerConfig) : MetagameCache
{
    private readonly List<Shared.Protos.Card> _owned = [];
    private readonly List<Slot> _slots = [];

    /// <summary>Raised when the player has looked at a new card.</summary>
    public event Action? NewsCardUpdated;

    /// <summary>The player's cards, except those that only a newer version of the game can show.</summary>
    public List<Card> Collection { get; private set; } = [];

    public List<DeckSlot> Deck { get; private set; } = [];

    // The numbers of new card copies that no screen has shown yet.
    public int CommonCardDiff { get; private set; }

    public int RareCardDiff { get; private set; }

    public int EpicCardDiff { get; private set; }

    /// <summary>The latest card that the player did not have before. Screens set this to null once they have shown it.</summary>
    public Card? ReceivedNewCard { get; set; }

    public IEnumerable<Card> GameplayDeck => Deck.Select(static slot => slot.Card);

    public IEnumerable<Card> CollectionExceptDeck => Collection.Except(GameplayDeck);

    /// <summary>The deck in the format for battles.</summary>
    public IEnumerable<CardKey> Cards => GameplayDeck.Select(static card => new CardKey(card.CardId, card.Level));

    private CardRules Rules => field ??= new CardRules(playerConfig, cardCollectionConfig, _owned, _slots);

    public bool HasMissingSlot => Deck.Count < playerConfig.MaxDeckSize;

    public Card? Get(string cardId) => Collection.Find(card => card.CardId == cardId);

    /// <summary>Returns the player's card, or a placeholder if the player does not have it.</summary>
    public Card GetOrCreate(string cardId) => Get(cardId) ?? new Card(cardId, cardCollectionConfig.GetCardRarityById(cardId), 1, 0, false);

    /// <summary>Returns the player's card, or a preview at level 1 if the player does not have it.</summary>
    public Card GetOrPreview(string cardId) => Get(cardId) ?? cardCollectionConfig.CreateCard(new() { Id = cardId, Level = 1 });

    public bool IsCardLocked(string cardId) => Get(cardId) == null;

    public bool IsCardInDeck(string cardId) => Deck.Exists(slot => slot.Card.CardId == cardId);

    /// <summary>Replaces the state with that of the servers. Null leaves the collection or the deck unchanged.</summary>
    public void UpdateCache(IEnumerable<Shared.Protos.Card>? collection, IEnumerable<Slot>? deck)
    {
        LockCacheUpdated();
        if (collection != null)
            UpdateCollection(collection);
        if (deck != null)
            UpdateDeck(deck);
        UnlockCacheUpdated(triggerNotify: collection != null || deck != null);
    }

    public void UpdateCollection(IEnumerable<Shared.Protos.Card> collection)
    {
        _owned.Clear();
        _owned.AddRange(collection);
        Collection = [.. _owned.Where(card => cardCollectionConfig.Contains(card.Id)).Select(cardCollectionConfig.CreateCard)];
        NotifyObservers();
    }

    /// <summary>Replaces the deck. Update the collection first because the cards are looked up in it.</summary>
    public void UpdateDeck(IEnumerable<Slot> deck)
    {
        _slots.Clear();
        _slots.AddRange(deck);
        RebuildDeck();
        NotifyObservers();
    }

    /// <summary>Adds copies of a card. Returns whether it is new to the player. New cards go into the deck if there is room.</summary>
    public bool AddCard(string cardId, int amount)
    {
        var isNew = Rules.Add(cardId, amount);
        if (isNew && cardCollectionConfig.Contains(cardId))
        {
            Collection.Add(ReceivedNewCard = cardCollectionConfig.CreateCard(_owned[^1]));
            RebuildDeck();
        }
        switch (cardCollectionConfig.GetCardRarityById(cardId))
        {
            case CardRarity.Common:
                CommonCardDiff += amount;
                break;
            case CardRarity.Rare:
                RareCardDiff += amount;
                break;
            case CardRarity.Epic:
                EpicCardDiff += amount;
                break;
        }
        NotifyObservers();
        return isNew;
    }

    /// <summary>Puts a card into a slot of the deck, unless the deck already contains it.</summary>
    public void ChangeDeckCard(long slotId, string cardId)
    {
        if (!Rules.PutInDeck(slotId, cardId))
            return;
        RebuildDeck();
        NotifyObservers();
    }

    /// <summary>Raises a card by one level and spends the copies for that. The caller must deduct all other costs.</summary>
    public void LevelUpCard(string cardId)
    {
        if (Get(cardId) is not { UpgradeData: not null } card)
            return;
        card.LevelUp();
        NotifyObservers();
    }

    public void MarkCardNotNew(string cardId)
    {
        Get(cardId)?.NewCard = false;
        NewsCardUpdated?.Invoke();
    }

    public void ResetDiffs() => CommonCardDiff = RareCardDiff = EpicCardDiff = 0;

    /// <summary>
    /// Returns the id of the deck slot that contains a card, or null if there is none. If the card is null, looks for a slot
    /// whose card this version of the game cannot show.
    /// </summary>
    public long? FindSlotId(string? cardId) => _slots.Find(slot => cardId == null ? Get(slot.CardId) == null : slot.CardId == cardId)?.Id;

    private void RebuildDeck() => Deck = [.. from slot in _slots let card = Get(slot.CardId) where card != null select new DeckSlot(slot.Id, card)];
}
