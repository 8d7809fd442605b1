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

/// <summary>Starts the in-app purchases of a screen. While this object is listening, it also delivers the items.</summary>
/// <param name="placement">The screen's name, for the log and for analytics.</param>
public sealed class IapHandler(SceneWireframe wireframe, StoreConfig storeConfig, StoreCache storeCache, StoreClient storeClient, string placement)
    : IIapDelegate
{
    // The product whose purchase blocks the screen until a result arrives. Other purchases may still be pending.
    private string? _awaitedProductId;

    /// <summary>Raised with the product and its items when the player has received them.</summary>
    public event Action<string, IReadOnlyList<OrderItem>>? PurchaseCompleted;

    /// <summary>Raised when the app store may have returned new prices.</summary>
    public event Action? PricesUpdated;

    /// <summary>Starts receiving the results of purchases, including earlier successful ones that no screen has received yet.</summary>
    public void StartListening() => StoreKit.SetIapDelegate(this);

    /// <summary>Stops receiving results. If other screens are still listening, the latest of them receives the results.</summary>
    public void StopListening()
    {
        StoreKit.ReleaseIapDelegate(this);
        if (_awaitedProductId != null)
            StopWaiting();
    }

    public void Buy(string productId)
    {
        // Makes sure that this object receives the result. Otherwise, the screen would stay blocked.
        StartListening();
        _awaitedProductId = productId;
        wireframe.PresentRequesting();
        StoreKit.Buy(productId, placement);
    }

    public void InitializedEvent(Iap.IapEvent iapEvent) => PricesUpdated?.Invoke();

    public void ItemUpdateEvent(Iap.IapEvent iapEvent) => PricesUpdated?.Invoke();

    public void PurchaseEvent(Iap.Transaction transaction)
    {
        if (transaction.ProductSku == _awaitedProductId)
            StopWaiting();
        if (transaction.Error == Iap.TransactionError.Cancel)
            return;
        if (transaction.Error != Iap.TransactionError.None)
        {
            Logger.LogError(placement, $"{transaction.Error}");
            // In these cases, the items are delivered later. An error message could make players pay again.
            if (transaction.Error is Iap.TransactionError.Pending or Iap.TransactionError.ProductAlreadyOwned)
                ShowMessage("Payment in progress. Your items will follow.");
            else
                ShowMessage("Failed to purchase item.");
        }
        else if (TakeItems(transaction.ProductSku) is { } items)
        {
            // Only updates this device. The servers are informed by the app store that received the payment.
            storeClient.ApplyOptimisticResultOfPurchase(new OrderData("", [default], items));
            PurchaseCompleted?.Invoke(transaction.ProductSku, items);
        }
        else
        {
            // The offer has expired since the purchase, so this client no longer knows its items. The servers have already added them
            // to the account.
            Logger.LogWarn(
                placement,
                $"{transaction.ProductSku} is no longer on sale. Reloading the account to get its items. Transaction: {transaction.TransactionId}");
            StoreKit.ReloadAccount();
        }
    }

    private void StopWaiting()
    {
        _awaitedProductId = null;
        wireframe.DismissRequesting();
    }

    private IReadOnlyList<OrderItem>? TakeItems(string productId)
    {
        if (storeConfig.GetIap(productId) is { } product)
            return product.Items;
        if (storeCache.ArenaOfferBundle?.Offers.FirstOrDefault(offer => offer.Payment.Iap?.ProductId == productId) is not { } offer)
            return null;
        var items = offer.TakeFromStock();
        storeCache.NotifyObservers();
        return items;
    }

    private void ShowMessage(string message) => wireframe.PageController?.ShowMessageFeedback(message);
}
