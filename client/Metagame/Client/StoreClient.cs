using Google.Protobuf.WellKnownTypes;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Buys in the game's store. The player has the goods at once; the servers only confirm it.</summary>
public sealed class StoreClient(MetagameClientQueue queue, StoreCache storeCache, PlayerCache playerCache, ChestCache chestCache, CardCollectionCache collectionCache)
{
    private int _purchases;

    /// <summary>Asks for the offers of the day.</summary>
    public void GetOffers(Action? success = null, Action<string>? failure = null)
    {
        var purchases = _purchases;
        queue.Request(
            Routes.GetOffers,
            new Any(),
            reply =>
            {
                // What was bought meanwhile is missing from the answer, and the next piece would seem too cheap.
                if (purchases != _purchases)
                {
                    GetOffers(success, failure);
                    return;
                }
                storeCache.UpdateCache(reply.Bundles);
                success?.Invoke();
            },
            failure);
    }

    /// <summary>Buys one piece of an offer; the next one costs more.</summary>
    public void PurchaseOffer(Offer offerData, Action? success = null, Action<string>? failure = null)
    {
        offerData = storeCache.Refresh(offerData);
        var price = offerData.CostsSoft ? new OrderPrice(offerData.NextPrice, 0) : new OrderPrice(0, offerData.NextPrice);
        ApplyOptimisticResultOfPurchase(new OrderData(offerData.Id, [price], OrderItem.CreateItems(offerData)));
        _purchases++;
        offerData.Bought++;
        offerData.Stock--;
        storeCache.NotifyObservers();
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

    /// <summary>Pays and hands out an order. A chest in it keeps changes quiet until the screen that opens it has closed.</summary>
    public void ApplyOptimisticResultOfPurchase(OrderData orderData)
    {
        var price = orderData.GetPrice(playerCache.Arena);
        if (price.SoftPrice > 0)
            playerCache.SpendSoft(price.SoftPrice);
        if (price.HardPrice > 0)
            playerCache.SpendHard(price.HardPrice);
        if (orderData.Items.Any(static item => item.OrderItemType == OrderItemType.Chest))
        {
            playerCache.LockCacheUpdated();
            collectionCache.LockCacheUpdated();
        }
        foreach (var item in orderData.Items)
        {
            switch (item.OrderItemType)
            {
                case OrderItemType.Chest:
                    chestCache.AddChest(item.ItemId, playerCache.Arena, ChestSlot.ChestCategory.Store);
                    break;
                case OrderItemType.Card:
                    collectionCache.AddCard(item.ItemId, item.Amount);
                    break;
                case OrderItemType.Currency:
                    playerCache.AddCurrency(item.ItemId, item.Amount);
                    break;
            }
        }
    }
}
