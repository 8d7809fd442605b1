using Google.Protobuf.WellKnownTypes;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Buys in the game's store by optimistic updates: the player has the goods at once, and the servers only confirm.</summary>
public sealed class StoreClient(MetagameClientQueue queue, CacheCollection caches)
{
    private int _purchaseCount;

    /// <summary>Asks for the offers of the day.</summary>
    public void GetOffers(Action? success = null, Action<string>? failure = null)
    {
        var purchases = _purchaseCount;
        queue.Request(
            // Queues behind requests that change the offers, which the answer would not know of yet.
            queue.HasPendingRequest(Routes.PurchaseOffer.Name, Routes.EndOfflineMatch.Name) ? Routes.GetOffers with { OffQueue = false } : Routes.GetOffers,
            new Any(),
            reply =>
            {
                // A race: the answer lacks what was bought meanwhile, and the next piece would seem too cheap.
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

    /// <summary>Buys one piece of an offer; the next one costs more.</summary>
    public void PurchaseOffer(Offer offerData, Action? success = null, Action<string>? failure = null)
    {
        offerData = caches.StoreCache.GetLatest(offerData);
        ApplyOptimisticResultOfPurchase(new OrderData(offerData.Id, [offerData.Price], offerData.Take()));
        _purchaseCount++;
        caches.StoreCache.NotifyObservers();
        queue.Request(Routes.PurchaseOffer, new PurchaseRequest { ProductId = offerData.Id }, _ => success?.Invoke(), failure);
    }

    /// <summary>Buys something that is always on sale.</summary>
    public void Purchase(OrderData orderData, Action? success = null, Action<string>? failure = null)
    {
        ApplyOptimisticResultOfPurchase(orderData);
        queue.Request(Routes.Purchase, new PurchaseRequest { ProductId = orderData.OrderId }, _ => success?.Invoke(), failure);
    }

    /// <summary>Claims the league's prize, which <see cref="ChestClient.RewardPlayerWithChest"/> opens.</summary>
    /// <param name="orderId">The kind of chest that was won.</param>
    public void Reward(string orderId, Action? success = null, Action<string>? failure = null) =>
        queue.Request(Routes.ClaimPrize, new PurchaseRequest { ProductId = orderId }, _ => success?.Invoke(), failure);

    /// <summary>Pays and hands out an order. A chest goes first: the screen that opens it keeps all other changes quiet until it has closed.</summary>
    public void ApplyOptimisticResultOfPurchase(OrderData orderData)
    {
        caches.Pay(orderData.GetPrice(caches.PlayerCache.Arena));
        caches.Grant(orderData.Items.OrderBy(static item => item.OrderItemType != OrderItemType.Chest));
    }
}
