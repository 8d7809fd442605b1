using Logging;
using Qel.Modules;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Shared.Rules;

namespace Taloran.Client.Views.Store;

/// <summary>In-app purchases of a screen: takes money while that is on top, and hands out what was paid for.</summary>
/// <param name="placement">How the screen is called in reports.</param>
public sealed class Cashier(SceneWireframe wireframe, StoreConfig storeConfig, StoreCache storeCache, StoreClient storeClient, string placement) : IIapDelegate
{
    // The product whose purchase keeps the player from doing anything else. Others may still be under way.
    private string? _awaited;

    /// <summary>Raised when the player has got what was paid for.</summary>
    public event Action<string, IReadOnlyList<OrderItem>>? Sold;

    /// <summary>Raised when prices may have become known.</summary>
    public event Action? PricesUpdated;

    /// <summary>Listens to all purchases from now on, and gets those that had no listener yet.</summary>
    public void Open() => StoreKit.SetIapDelegate(this);

    /// <summary>Stops listening; a screen that took over meanwhile goes on.</summary>
    public void Leave()
    {
        StoreKit.ReleaseIapDelegate(this);
        if (_awaited != null)
            EndWaiting();
    }

    public void Buy(string productId)
    {
        // Listens again, as the player waits for the outcome.
        Open();
        _awaited = productId;
        wireframe.PresentRequesting();
        StoreKit.Buy(productId, placement);
    }

    public void InitializedEvent(Iap.IapEvent news) => PricesUpdated?.Invoke();

    public void ItemUpdateEvent(Iap.IapEvent news) => PricesUpdated?.Invoke();

    public void PurchaseEvent(Iap.Transaction transaction)
    {
        if (transaction.ProductSku == _awaited)
            EndWaiting();
        if (transaction.Error == Iap.TransactionError.Cancel)
            return;
        if (transaction.Error != Iap.TransactionError.None)
        {
            Logger.LogError(placement, $"{transaction.Error}");
            // Tells players who have paid neither to pay again nor that the money is lost. Goods that were paid for come by themselves.
            if (transaction.Error is Iap.TransactionError.Pending or Iap.TransactionError.ProductAlreadyOwned)
                Tell("Your payment is under way. The goods will follow.");
            else
                Tell("Failed to purchase item.");
        }
        else if (Take(transaction.ProductSku) is { } items)
        {
            // Only on this device: the servers know of it from the store that took the money.
            storeClient.ApplyOptimisticResultOfPurchase(new OrderData("", [default], items));
            Sold?.Invoke(transaction.ProductSku, items);
        }
        else
        {
            // The offer has ended since. The servers have handed out what was in it.
            Logger.LogWarn(placement, $"Reading the account for what was paid for: {transaction.ProductSku}, {transaction.TransactionId}");
            StoreKit.ReadAccount();
        }
    }

    private void EndWaiting()
    {
        _awaited = null;
        wireframe.DismissRequesting();
    }

    private IReadOnlyList<OrderItem>? Take(string productId)
    {
        if (storeConfig.GetIap(productId) is { } product)
            return product.Items;
        if (storeCache.ArenaOfferBundle?.Offers.FirstOrDefault(offer => offer.Payment.Iap?.ProductId == productId) is not { } offer)
            return null;
        var items = offer.Take();
        storeCache.NotifyObservers();
        return items;
    }

    private void Tell(string message) => wireframe.PageController?.ShowMessageFeedback(message);
}
