using Google.Protobuf.WellKnownTypes;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Buys store items with optimistic updates: players get the items immediately, and the servers only confirm them.</summary>
public sealed class StoreClient(MetagameClientQueue queue, CacheCollection caches)
{
    private int _purchaseCount;

    /// <summary>Updates the store's cache with the servers' current offers.</summary>
    public void GetOffers(Action? success = null, Action<string>? failure = null)
    {
        var purchases = _purchaseCount;
        queue.Request(
            // Waits in the queue behind requests that change the offers. Otherwise, the response might not include the change.
            queue.HasPendingRequest(Routes.PurchaseOffer.Name, Routes.EndOfflineMatch.Name) ? Routes.GetOffers with { OffQueue = false } : Routes.GetOffers,
            new Any(),
            reply =>
            {
                // If the player has bought an offer since the request was sent, requests the offers again: this response would show
                // the next unit at the old, lower price.
                if (purchases != _purchaseCount)
                {
                    GetOffers(success, failure);
                    return;
                }
                caches.StoreCache.UpdateCache(reply.Bundles);
                success?.Invoke();
            },
            failure);
    }

    /// <summary>Buys one unit of an offer. The next unit costs more.</summary>
    public void PurchaseOffer(Offer offerData, Action? success = null, Action<string>? failure = null)
    {
        offerData = caches.StoreCache.GetLatest(offerData);
        ApplyOptimisticResultOfPurchase(new OrderData(offerData.Id, [offerData.Price], offerData.TakeFromStock()));
        _purchaseCount++;
        caches.StoreCache.NotifyObservers();
        queue.Request(Routes.PurchaseOffer, new PurchaseRequest { ProductId = offerData.Id }, _ => success?.Invoke(), failure);
    }

    /// <summary>Buys a regular store item, which is not part of a limited offer.</summary>
    public void Purchase(OrderData orderData, Action? success = null, Action<string>? failure = null)
    {
        ApplyOptimisticResultOfPurchase(orderData);
        queue.Request(Routes.Purchase, new PurchaseRequest { ProductId = orderData.OrderId }, _ => success?.Invoke(), failure);
    }

    /// <summary>Claims the league's prize. <see cref="ChestClient.RewardPlayerWithChest"/> then opens it.</summary>
    /// <param name="orderId">The type of the chest that was won.</param>
    public void Reward(string orderId, Action? success = null, Action<string>? failure = null) =>
        queue.Request(Routes.ClaimPrize, new PurchaseRequest { ProductId = orderId }, _ => success?.Invoke(), failure);

    /// <summary>
    /// Charges for a store item and delivers its contents, chests first. The screen that opens the chests can then delay the display of
    /// the other items until it has closed.
    /// </summary>
    public void ApplyOptimisticResultOfPurchase(OrderData orderData)
    {
        caches.Pay(orderData.GetPrice(caches.PlayerCache.Arena));
        caches.Grant(orderData.Items.OrderBy(static item => item.OrderItemType != OrderItemType.Chest));
    }
}
