using Taloran.Client.Metagame.Cache;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Changes the deck and upgrades cards. Players see the changes immediately, and the servers only confirm them.</summary>
public sealed class CardCollectionClient(MetagameClientQueue queue, CacheCollection caches)
{
    /// <summary>Puts a card from the collection into a slot of the deck.</summary>
    public void UpdateDeck(long slotId, string cardId, Action? success = null, Action<string>? failure = null)
    {
        caches.CollectionCache.ChangeDeckCard(slotId, cardId);
        queue.Request(Routes.UpdateDeck, new UpdateDeckRequest { SlotId = slotId, CardId = cardId }, _ => success?.Invoke(), failure);
    }

    /// <summary>Raises a card by one level.</summary>
    /// <param name="hardCost">The gems that replace missing coins. If this is not 0, the player also spends all their coins.</param>
    public void UpgradeCard(string cardId, int hardCost, Action? success = null, Action<string>? failure = null)
    {
        caches.Upgrade(caches.CollectionCache.Get(cardId) ?? throw new ArgumentException($"The player has no {cardId}.", nameof(cardId)), hardCost);
        queue.Request(Routes.UpgradeCard, new UpgradeCardRequest { CardId = cardId }, _ => success?.Invoke(), failure);
    }

    /// <summary>Call this when the player has looked at a card.</summary>
    public void MarkNotNew(string cardId, Action? success = null, Action<string>? failure = null)
    {
        caches.CollectionCache.MarkCardNotNew(cardId);
        queue.Request(Routes.MarkNotNew, new UpgradeCardRequest { CardId = cardId }, _ => success?.Invoke(), failure);
    }
}
