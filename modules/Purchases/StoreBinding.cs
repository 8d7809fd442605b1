/*
 * Passes the game's calls to the billing wrapper on the phone and turns the wrapper's text
 * messages into typed events. Initialize has to come first: it creates the revenue tracker,
 * connects it to PurchaseEvent and starts the store. Initialization ends later, either with a
 * failure in onBillingStarted or with the first message to onProductsUpdateFinished, and only the
 * latter sets Initialized. Until then, methods that check IsReady log an error and return without
 * calling the store. The outcome of a request such as Buy arrives as a message, not as a return
 * value.
 */
using System.Globalization;
using Engine.Loop;
using Logging;

namespace Qel.Modules;

/// <summary>The bridge to the device's app store, which responds with messages to this component.</summary>
public sealed class StoreBinding : AutoCreateManager<StoreBinding>, IIap
{
    private const string Wrapper = "com.qel.libs.billing.engine.BillingWrapper";
    private const string PayingUserKey = "Qel.Iap.IsPayingUserCache";
    private const string EventPrefix = "[QEL_STORE_KIT] IAP_00_";

    /// <summary>
    /// Set by the first call of Initialize and never cleared, so the event handlers are attached
    /// only once.
    /// </summary>
    private bool _initializing;
    /// <summary>
    /// In Unix milliseconds. It is still 0 in a NotInitialized report if Initialize has never been
    /// called.
    /// </summary>
    private long _initStartTime;

    /// <summary>
    /// Can be raised twice: with a failure from onBillingStarted, and with a success if a products
    /// update arrives after that.
    /// </summary>
    public event Action<Iap.IapEvent>? InitializedEvent;

    public event Action<Iap.IapEvent>? ItemUpdateEvent;

    public event Action<Iap.IapEvent>? ProductsUpdateEvent;

    public event Action<Iap.Transaction>? PurchaseEvent;

    public event Action<Iap.SubscriptionEvent>? SubscriptionUpdateEvent;

    public event Action<Iap.ProductEvent>? ConsumeEvent;

    /// <summary>Raised with the id of a product that the store has refunded.</summary>
    public event Action<string>? OnRefundProduct;

    public bool Initialized { get; private set; }

    public RevenueTracker? RevenueTracker { get; private set; }

    public bool CanMakePayments => IsReady(nameof(CanMakePayments)) && Call<bool>("IsAvailable");

    public bool IsPayingUser
    {
        get
        {
            // Before the store is ready, the answer is whether the preferences key exists; its
            // value doesn't matter. Afterwards the store decides, and a positive answer is saved
            // for the next start.
            if (!Initialized)
                return Host.Preferences.Has(PayingUserKey);
            if (!Call<bool>("IsPayingUser"))
                return false;
            Host.Preferences.Set(PayingUserKey, 1);
            return true;
        }
    }

    private long Now => Host.Settings.Clock.GetUtcNow().ToUnixTimeMilliseconds();

    // The store calls these methods by name.
    public void onBillingStarted(string success)
    {
        // Success needs no action here, because initialization is only complete once the first
        // products update arrives.
        if (!ReadBoolean(success))
            FinishInitialization(new Iap.IapEvent(false));
    }

    public void onProductsUpdateFinished(string success)
    {
        // Any response means that the store can be reached, even if the update failed.
        if (!Initialized)
            FinishInitialization(new Iap.IapEvent(true));
        var updated = ReadBoolean(success);
        // GetProductsList needs Initialized to be true, so this must stay below
        // FinishInitialization. The tracker gets the prices before ProductsUpdateEvent is raised,
        // so waiting purchases are retried before the handlers run.
        if (updated && GetProductsList() is { } products)
            RevenueTracker?.ProductsListUpdated(products);
        ProductsUpdateEvent.Raise(new Iap.IapEvent(updated));
    }

    public void onPurchasesUpdateFinished(string success) => ItemUpdateEvent.Raise(new Iap.IapEvent(ReadBoolean(success)));

    public void onPurchaseFinished(string purchase)
    {
        var info = PurchaseInfo.FromNativeString(purchase);
        var success = info.Result == PurchaseResult.SUCCESS;
        if (!success)
            Host.Log.Write(LogKind.Error, $"IAP error: Purchase failed with error {info.ErrorCode}: {info.Result}");
        // Failed and pending purchases use this event too. Handlers have to check Success, as
        // RevenueTracker does before it counts anything.
        PurchaseEvent.Raise(new Iap.Transaction(success, info.Sku, info.OrderId, success ? null : info.Result.ToString())
        {
            Quantity = 1,
            ErrorCode = info.ErrorCode,
            IsSubscription = info.IsSubscription,
            SubscriptionExpiration = info.SubscriptionExpiration,
            Error = info.Result switch
            {
                PurchaseResult.SUCCESS => Iap.TransactionError.None,
                PurchaseResult.PRODUCT_ALREADY_OWNED => Iap.TransactionError.ProductAlreadyOwned,
                PurchaseResult.USER_CANCELED => Iap.TransactionError.Cancel,
                PurchaseResult.PURCHASE_PENDING => Iap.TransactionError.Pending,
                _ => Iap.TransactionError.Fail,
            },
        });
    }

    public void onConsumeFinished(string consumption)
    {
        // A message with fewer than three fields is dropped without an event.
        if (consumption.Split(';') is [var sku, var order, var success, ..])
            ConsumeEvent.Raise(new Iap.ProductEvent(ReadBoolean(success), sku, order));
    }

    public void onCancelProduct(string sku) => PurchaseEvent.Raise(new Iap.Transaction(false, sku) { Error = Iap.TransactionError.Cancel });

    public void onRefundProduct(string sku) => OnRefundProduct.Raise(sku);

    public void onSubscriptionExpirationUpdated(string purchase)
    {
        if (purchase.Length == 0)
            return;
        var info = PurchaseInfo.FromNativeString(purchase);
        SubscriptionUpdateEvent.Raise(new Iap.SubscriptionEvent(info.Sku, info.SubscriptionExpiration));
    }

    public void Initialize(IEnumerable<string> itemIds, IReadOnlyDictionary<string, string>? payload)
    {
        if (_initializing)
            return;
        string[] items = [.. itemIds];
        _initializing = true;
        _initStartTime = Now;
        Analytics.SendEvent(EventPrefix + "InitializationStarted");
        RevenueTracker = new RevenueTracker(Host, Analytics.Current);
        // Connected before "Init" is sent, so that the tracker doesn't miss a purchase the store
        // reports during startup.
        PurchaseEvent += RevenueTracker.PurchaseEvent;
        SetPayload(payload);
        Call("Init", items, false);
        PlayerProfile.PlayerIdChanged += UpdatePlayerId;
        // The event only covers later changes, so a player id that is already known has to be sent
        // here.
        UpdatePlayerId();
    }

    public void SetPayload(IReadOnlyDictionary<string, string>? payload) => Call("SetCustomPayload", AndroidUtils.HashMapFromDictionary(payload));

    public void Buy(string itemId, string placement, int quantity, IReadOnlyDictionary<string, string>? analyticsParameters)
    {
        if (!IsReady(nameof(Buy)))
            return;
        // Reached only when the store is ready. Before that, a wrong quantity is logged as a call
        // made too early and doesn't throw.
        if (quantity != 1)
            throw new ArgumentOutOfRangeException(nameof(quantity), "IAP Exception: Buying in quantity is not supported in Android!");
        Call("BuyProduct", itemId, placement, AndroidUtils.HashMapFromDictionary(analyticsParameters));
        // Refreshes the exchange rates while the purchase is under way. If none are available when
        // it finishes, its revenue has to wait in storage.
        RevenueTracker!.IntentToBuy();
    }

    public void BuySubscription(string itemId, string placement, string[] subscriptionIdsToReplace, IReadOnlyDictionary<string, string>? analyticsParameters)
    {
        if (IsReady(nameof(BuySubscription)))
            Call("BuySubscription", itemId, placement, AndroidUtils.HashMapFromDictionary(analyticsParameters), subscriptionIdsToReplace);
    }

    /// <summary>
    /// Sends the same request as UpdateItems, but without checking whether the store is ready.
    /// </summary>
    public void UpdateSubscription() => Call("UpdatePurchases");

    public void ResetSubscriptionExpirations()
    {
        if (IsReady(nameof(ResetSubscriptionExpirations)))
            Call("ResetSubscriptionExpirations");
    }

    public void ConsumeItem(string itemId)
    {
        if (IsReady(nameof(ConsumeItem)))
            Call("Consume", itemId);
    }

    public bool HasProduct(string itemId) => Call<string>("GetPurchase", itemId).Length > 0;

    /// <summary>
    /// Returns an empty string if the store is not ready, but null if the product can't be read.
    /// </summary>
    public string? GetItemPrice(string itemId) => IsReady(nameof(GetItemPrice)) ? GetProduct(itemId)?.Price : "";

    public float GetItemPriceNumerical(string itemId) => IsReady(nameof(GetItemPriceNumerical)) ? GetProduct(itemId)?.PriceValue ?? 0 : 0;

    public IReadOnlyList<Iap.ProductInfo>? GetProductsList()
    {
        if (!IsReady(nameof(GetProductsList)) || Call<string>("GetProductsList") is not { Length: > 0 } list)
            return null;
        // OfType drops the entries that deserialize to null, so one unreadable product doesn't
        // cost the whole list.
        return [.. list.Split('|').Select(Iap.ProductInfo.DeserializeProductInfo).OfType<Iap.ProductInfo>()];
    }

    public void UpdateItems()
    {
        if (IsReady(nameof(UpdateItems)))
            Call("UpdatePurchases");
    }

    public void UpdateProducts()
    {
        if (IsReady(nameof(UpdateProducts)))
            Call("UpdateProducts");
    }

    public void MarkAsPayingUser()
    {
        // Before initialization this check reads only the preferences key, so a player marked
        // earlier causes no second call to the store.
        if (IsPayingUser)
            return;
        Call("MarkPayingUser");
        Host.Preferences.Set(PayingUserKey, 1);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        // The store sends its messages to the object with this name.
        Object.Name = "QelBillingManagerBinding";
    }

    /// <summary>
    /// Ignores case, so "true" and "True" both count. Empty or unknown text means false.
    /// </summary>
    private static bool ReadBoolean(string text) => bool.TryParse(text, out var flag) && flag;

    private Iap.ProductInfo? GetProduct(string itemId) => Iap.ProductInfo.DeserializeProductInfo(Call<string>("GetProduct", itemId));

    private T Call<T>(string method, params object[] arguments) => Host.Phone.Call<T>(Wrapper, method, arguments);

    /// <summary>
    /// Don't pass a string[] as the only argument: C# would take it as the argument list itself and
    /// spread its elements. "Init" avoids this because a second argument follows the array.
    /// </summary>
    private void Call(string method, params object[] arguments) => Host.Phone.Call(Wrapper, method, arguments);

    private void UpdatePlayerId()
    {
        if (PlayerProfile.PlayerId is { Length: > 0 } id)
            Call("SetCustomPlayerId", id);
    }

    /// <summary>Returns whether the store is ready. If not, reports that the method was called too early.</summary>
    private bool IsReady(string method)
    {
        if (Initialized)
            return true;
        Host.Log.Write(LogKind.Error, "Iap: You must call Initialize before using the Iap class");
        Analytics.SendEvent(EventPrefix + "NotInitialized", new Dictionary<string, string> { ["initStartTime"] = Format(_initStartTime), ["method"] = method });
        return false;
    }

    private void FinishInitialization(Iap.IapEvent result)
    {
        var now = Now;
        // The |= keeps the store ready if a failure is reported after an earlier success.
        Initialized |= result.Success;
        Analytics.SendEvent(EventPrefix + (result.Success ? "InitializationSucceeded" : "InitializationFailed"), new Dictionary<string, string>
        {
            ["initStartTime"] = Format(_initStartTime),
            ["initFinishTime"] = Format(now),
            ["totalElapsedTime"] = Format(now - _initStartTime),
        });
        // Raised after Initialized is updated, so handlers of a success can call the store right
        // away.
        InitializedEvent.Raise(result);
    }

    private static string Format(long number) => number.ToString(CultureInfo.InvariantCulture);
}
