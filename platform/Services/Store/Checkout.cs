/*
 * Sells a store product for game currencies or for real money; Sell chooses the path after
 * checking the sign-in and the supply. The currency path charges and delivers on the device and
 * then tells the server. The money path declares the intent to the server, takes the payment in
 * the app store, records an open order, delivers, calls the optional webhook and claims the order.
 * Because the account can change during a wait, the money path checks the sign-in again before it
 * delivers and before it claims.
 */
using Catalog.Modules.Store;
using Engine.Loop;
using Orvalis.Platform.Purchases;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>Charges the player for a product and delivers it.</summary>
internal sealed class Checkout(OrvalisPlatform platform, StoreCache cache, StoreServer server, OrderClaims claims, ICharger charger, PurchaseWebhook? webhook)
{
    /// <summary>Raised with the new value of <see cref="IsIapPendingInSession"/>.</summary>
    public event Action<bool>? OnIapPendingInSessionChanged;

    /// <summary>Whether a payment with real money is in progress.</summary>
    public bool IsIapPendingInSession
    {
        get;
        private set
        {
            // The event is raised only for a real change and after the value is stored, so a
            // listener that reads the property sees the new state.
            if (field == value)
                return;
            field = value;
            OnIapPendingInSessionChanged.Raise(value);
        }
    }

    /// <summary>
    /// The first condition that applies decides. A product that is missing from the cache passes
    /// the supply check, because null == true is false; DecreaseSupply later finds out whether the
    /// store still knows it.
    /// </summary>
    public Task<Result<Content>> Sell(Product product, PurchaseParams purchase, Customer customer) =>
        !customer.IsSignedIn ? Task.FromResult(Result<Content>.Error(Customer.AccountChanged))
        : cache.Find(product.Id)?.IsSoldOut == true ? Task.FromResult(Result<Content>.Error(Errors.ProductSupplyLimitReached))
        : product.IsIap ? SellForMoney(product, purchase, customer)
        : SellForCurrencies(product, purchase);

    private async Task<Result<Content>> SellForCurrencies(Product product, PurchaseParams purchase)
    {
        // Each unsuccessful result marks the balance as uncertain, including
        // InsufficientCurrencies and a failed delivery.
        var sold = await ChargeAndDeliver(product, purchase);
        // The price may already have been deducted on this device, but not by the server.
        if (!sold.IsSuccessful)
            platform.Find<IBalanceTracker>()?.MarkUncertain();
        return sold;
    }

    /// <summary>Optimistic update: charges the player and delivers the product on this device first, and then notifies the server.</summary>
    private async Task<Result<Content>> ChargeAndDeliver(Product product, PurchaseParams purchase)
    {
        // If this returns false, the sale ends before anything is delivered or sent to the server.
        if (!charger.SpendCurrencies(product.Price.Currencies, (purchase.AnalyticsPlacement ?? AnalyticsPlacement.OptimisticPurchaseCharging).Value))
            return Result<Content>.Error(Errors.InsufficientCurrencies);
        // Deliver returns null on success and the problem otherwise. NoOrder fills both ID
        // parameters because no app store payment exists for this sale.
        if (claims.Deliver(product.Content, OrderClaims.NoOrder, OrderClaims.NoOrder) is { } deliveryError)
            return DeliveryFailed("PurchaseWithVirtualCurrencyFailedToDeliverContent", product, deliveryError);
        // Determined before the server call but used after it: the server still learns of a sale
        // that was already charged here, and only then does the caller get ProductNotFound.
        var isKnown = DecreaseSupply(product);
        platform.Logger.LogDebug($"[Store] Buying product {product.Id} using currencies.");
        var response = await server.Call(StoreEndpoints.BuyProduct, (product, purchase));
        return isKnown ? response.Select(static bought => bought.ToContent()) : Result<Content>.Error(Errors.ProductNotFound);
    }

    private async Task<Result<Content>> SellForMoney(Product product, PurchaseParams purchase, Customer customer)
    {
        if (product.IsSubscription)
            return Result<Content>.Error(Errors.SubscriptionsNotSupported);
        // Relies on each product with IsIap having a SKU in its price.
        var sku = product.Price.Sku!;
        platform.Report(() => new BuyProductStarted { ProductId = product.Id, Sku = sku, Placement = purchase.AnalyticsPlacement?.Value ?? "" });
        // A second purchase is refused and not queued. BuyProductStarted has already been
        // reported, so a refused attempt appears in analytics with both events.
        if (IsIapPendingInSession)
        {
            platform.Report(() => new ConcurrentIAPNotAllowed { ProductId = product.Id, Sku = sku });
            return Result<Content>.Error(Errors.ConcurrentIapPurchaseNotAllowed);
        }
        Result<Purchase> payment;
        IsIapPendingInSession = true;
        try
        {
            payment = await ProcessPayment(product, purchase, sku, customer);
        }
        finally
        {
            // Also runs when the payment throws, as it does for a cancelled purchase; otherwise
            // each later purchase would be refused. The flag covers only the payment, so another
            // one can start while this order is delivered and claimed.
            IsIapPendingInSession = false;
        }
        if (!payment.IsSuccessful)
            return Result<Content>.Error(payment.Exception);

        // If anything fails from here on, the order stays open on the server, and the player who has paid can claim it later.
        var order = new IapOrder
        {
            Id = payment.Value.OrderId,
            TransactionId = payment.Value.OrderId,
            Sku = payment.Value.Sku,
            ProductId = product.Id,
            Content = product.Content,
        };
        // Recorded before the sign-in check and the delivery, so each early return below leaves an
        // order behind for the customer who paid.
        claims.AddOpenOrder(order, customer);
        // The account may have changed while the player was paying. The webhook still hears of the
        // purchase, but the content is not delivered to whoever is signed in now.
        if (!customer.IsSignedIn)
        {
            await SendWebhook();
            return Result<Content>.Error(Customer.AccountChanged);
        }
        if (claims.Deliver(product.Content, order.Id, order.TransactionId) is { } deliveryError)
            return DeliveryFailed("PurchaseWithIAPFailedToDeliverContent", product, deliveryError);
        var isKnown = DecreaseSupply(product);
        // Null means that the webhook succeeded or that there is none. An error ends the sale
        // before the claim, although the content has already been delivered.
        if (await SendWebhook() is { } webhookError)
            return Result<Content>.Error(webhookError);
        // Checked again because the account may have changed during the webhook call.
        if (!customer.IsSignedIn)
            return Result<Content>.Error(Customer.AccountChanged);
        // The content was delivered above, so the claim is told not to deliver it a second time.
        var response = await claims.Claim(order, deliversContent: false);
        return isKnown ? response : Result<Content>.Error(Errors.ProductNotFound);

        async Task<Error?> SendWebhook() => webhook == null ? null : await webhook.SendNewPurchase(order, customer.AccountId, purchase.CustomMetadata);
    }

    /// <summary>Tells the server what the player wants to buy and then lets them pay in the app store.</summary>
    private async Task<Result<Purchase>> ProcessPayment(Product product, PurchaseParams purchase, string sku, Customer customer)
    {
        platform.Logger.LogDebug($"[Store] Declaring Intent to buy product: {product.Id}, SKU: {sku}.");
        platform.Report(() => new CreateIntentionToBuySucceeded { ProductId = product.Id, Sku = sku });
        var intention = await server.Call(StoreEndpoints.CreateIntentToBuy, product);
        // Payment starts only after the server has accepted the intent, so no money is taken for a
        // product that it refuses.
        if (intention.Exception is Error intentionError)
        {
            platform.Report(() => new CreateIntentionToBuyFailed
            {
                ProductId = product.Id,
                Sku = sku,
                ErrorCode = intentionError.Code,
                ErrorReason = intentionError.Message,
            });
            return Result<Purchase>.Error(intentionError);
        }
        var placement = purchase.AnalyticsPlacement?.Value ?? "";
        platform.Report(() => new IAPStarted { ProductId = product.Id, Sku = sku, Placement = placement });
        var payload = new Dictionary<string, string>
        {
            [StoreEndpoints.ProductIdKey] = product.Id,
            [StoreEndpoints.TenantIdKey] = platform.Identification.TenantId,
            [StoreEndpoints.AccountIdKey] = customer.AccountId,
        };
        // The purchase's own metadata is written last, so it replaces one of the three entries
        // above if it uses the same key.
        foreach (var (key, value) in purchase.CustomMetadata ?? new Dictionary<string, string>())
            payload[key] = value;
        // Written with its namespace because this one has a PurchaseParams of its own. The payload
        // travels as custom metadata, which PurchasesService puts on top of the metadata from its
        // options.
        var payment = await platform.Find<IPurchases>()!.Buy(new Purchases.PurchaseParams(sku, placement) { CustomMetadata = payload });
        if (payment.Exception is PurchaseError error)
        {
            platform.Report(() => new IAPStoreFailed
            {
                ProductId = product.Id,
                Sku = sku,
                ErrorCode = Errors.PurchaseFailed.Code,
                ErrorReason = Errors.PurchaseFailed.Message,
            });
            // Callers get the general PurchaseFailed error, with the app store's text under
            // "error". If that text is empty, the type name still tells what happened:
            // PaymentFailed without a message gives "PaymentFailed: ".
            return Result<Purchase>.Error(Errors.PurchaseFailed.WithMetadata(new Dictionary<string, object?>
            {
                ["error"] = error.Message.Length > 0 ? error.Message : error.ToString(),
            }));
        }
        platform.Report(() => new IAPSucceeded { ProductId = product.Id, Sku = payment.Value.Sku, TransactionId = payment.Value.OrderId });
        return payment;
    }

    /// <summary>Reduces the supply of the product. Returns false if the store no longer sells the product.</summary>
    private bool DecreaseSupply(Product product)
    {
        cache.DecreaseSupply(product.Id);
        // A product with a Source counts as known even if the cache lacks it; one without a Source
        // must still be in the cache.
        return product.Source.Length > 0 || cache.Find(product.Id) != null;
    }

    /// <summary>
    /// Both payment paths use this; the message tells which one failed. The metadata identifies the
    /// product and its undelivered content, and the exception is passed along as the cause.
    /// </summary>
    private static Result<Content> DeliveryFailed(
        string message,
        Product product,
        Exception deliveryError) => Result<Content>.Error(OrderClaims.CreateError("500", message, new()
        {
            ["Message"] = deliveryError.Message,
            ["InternalCode"] = deliveryError.Source,
            ["SKU"] = product.Price.Sku,
            ["ProductID"] = product.Id,
            ["Content"] = product.Content,
        }, deliveryError));
}
