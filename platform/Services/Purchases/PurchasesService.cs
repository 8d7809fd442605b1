/*
 * Sells products through the app store by passing calls to a billing binding and turning its text
 * list of products into records. Initialize must succeed before RestorePurchases reaches the store
 * or GetProductsList reads the live list; until then, products come from a cache in the
 * preferences. Purchases that arrive outside a call to buy go through two buffered events, and a
 * pending one is finished in the store only after a listener has handled it. One purchase runs at
 * a time, guarded by a flag that is cleared however the store call ends.
 */
using System.Globalization;
using Engine.Loop;
using Engine.Services;
using Newtonsoft.Json;

namespace Orvalis.Platform.Purchases;

internal sealed class PurchasesService : IPurchases, IDisposable
{
    private const string CacheKey = "com.platform.purchases.cache.products";

    private readonly OrvalisPlatform _platform;
    private readonly BillingBinding _store;
    /// <summary>
    /// Filled by Initialize and keyed by SKU. A SKU that is missing here cannot be bought and is
    /// left out of the product list.
    /// </summary>
    private readonly OrderedDictionary<string, ProductConfiguration> _configurations = [];
    private readonly BufferedEvent<Purchase> _pendingPurchases;
    private readonly BufferedEvent<Purchase> _payments = new();
    /// <summary>
    /// The payload that the store holds between purchases. It stays empty until Initialize has
    /// succeeded.
    /// </summary>
    private IReadOnlyDictionary<string, string> _metadata = new Dictionary<string, string>();
    private bool _isBuying;

    // When the last initialisation started, as Unix time in milliseconds, or 0 before the first.
    private long _initializationStart;

    public PurchasesService(OrvalisPlatform platform)
    {
        _platform = platform;
        _store = platform.Host.Create(BillingBinding.ObjectName).Add<BillingBinding>();
        _store.Logger = platform.Logger;
        _pendingPurchases = new BufferedEvent<Purchase>(handled: purchase => _store.Finish(purchase));
        // Connected in the constructor, so purchases that the store reports before the game adds a
        // listener are buffered and not lost.
        _store.PendingPurchaseSucceeded += _pendingPurchases.Raise;
        _store.PaymentOk += _payments.Raise;
    }

    /// <summary>The options of a game without a store. Null if the game has a store.</summary>
    public PurchasesOptions? Options { get; init; }

    public event Action<Purchase>? PendingPurchaseSucceeded
    {
        add => _pendingPurchases.Add(value);
        remove => _pendingPurchases.Remove(value);
    }

    public event Action<Purchase>? PaymentSucceeded
    {
        add => _payments.Add(value);
        remove => _payments.Remove(value);
    }

    public bool IsInitialized { get; private set; }

    private long Now => _platform.Host.Settings.Clock.GetUtcNow().ToUnixTimeMilliseconds();

    /// <summary>Connects to the app store. Returns the error, or null on success.</summary>
    /// <param name="enabledServices">The platform services that sell products through the app store.</param>
    public async Task<PurchaseError?> Initialize(PurchasesOptions options, params string[] enabledServices)
    {
        // Only a successful run sets this flag, so a game can call Initialize again after a
        // failure.
        if (IsInitialized)
            return Complete(Log(new PurchaseError(PurchaseErrorType.AlreadyInitialized, "Sdk was already initialized, please check if it was not initialized in other sdk")));
        if (options.StartPurchaseTimeoutInSeconds < 0)
            _platform.Logger.LogWarning("[Purchases] Timeout for starting purchases is negative! Please make sure you set this information to a greater or equal to zero value. It is very important for purchases started before products have been loaded!");
        else
            _platform.Logger.LogDebug("[Purchases] Start purchase timeout set, but it was not implemented on Android yet.");
        // The start and end reports carry the same ID so that they can be matched.
        var flow = new Dictionary<string, string> { ["purchasesFlowId"] = Guid.NewGuid().ToString() };
        _initializationStart = Now;
        Report("FlowStart_InitializationStarted", flow);
        // Registered before the wait, so a call to buy finds these SKUs while the store is still
        // connecting. The indexer overwrites, so a second attempt does not throw on a known SKU,
        // and the last of two equal SKUs wins.
        foreach (var product in options.ProductConfigs)
            _configurations[product.Sku] = product;
        var error = await _store.Initialize([.. options.ProductConfigs], enabledServices, _platform.Identification.DeviceId);
        var ended = Now;
        // Times are in milliseconds: a start at 1000 and an end at 3500 give a totalElapsedTime of
        // 2500.
        flow = new Dictionary<string, string>(flow)
        {
            ["initStartTime"] = Format(_initializationStart),
            ["initFinishTime"] = Format(ended),
            ["totalElapsedTime"] = Format(ended - _initializationStart),
        };
        if (error != null)
        {
            Report("FlowEnd_InitializationFailed", new Dictionary<string, string>(flow) { ["errorCode"] = error.Code, ["errorReason"] = error.Message });
            return Complete(error);
        }
        _platform.Logger.LogDebug("[Purchases] Native systems initialized successfully");
        // Must be set before GetProductsList is called below, which would otherwise return the old
        // cache and have it written back in place of the store's list.
        IsInitialized = true;
        Report("FlowEnd_InitializationSucceeded", flow);
        _platform.Identification.PlayerUpdated += SetPlayer;
        // Called once directly so that the store gets the current account without waiting for the
        // next update.
        SetPlayer(_platform.Identification.Player);
        CacheProducts(GetProductsList());
        _metadata = options.CustomMetadata;
        _store.SetPayload(_metadata);
        return Complete(null);

        // Each return of Initialize goes through here, so the callback and the caller receive the
        // same outcome.
        PurchaseError? Complete(PurchaseError? outcome)
        {
            options.PurchasesInitialized.Raise(outcome);
            return outcome;
        }
    }

    public async Task<Result<Purchase>> BuyAndReplace(PurchaseParams purchase, string? replacedSku)
    {
        // A null key would make the lookup throw. With the substitute text, a null SKU normally
        // ends as a ProductNotLoaded error instead.
        var sku = purchase.Sku ?? "Null SKU";
        if (!_configurations.TryGetValue(sku, out var product))
            return Result<Purchase>.Error(Log(new PurchaseError(PurchaseErrorType.ProductNotLoaded, $"The SKU '{sku}' was not initialized.")));
        if (_isBuying)
        {
            _platform.Logger.LogWarning("[Purchases] There is already a purchase in progress, this call to the Buy method is going to be ignored.");
            // Thrown inside an async method, this turns the returned task into a cancelled one, so
            // the caller gets an exception on await and not a Result.
            throw new OperationCanceledException();
        }
        _isBuying = true;
        try
        {
            // Works on a copy so that this purchase's entries do not stay in the shared metadata.
            // The purchase's values win: { a: 1, b: 2 } combined with { b: 3 } gives { a: 1, b: 3
            // }.
            var payload = new Dictionary<string, string>(_metadata);
            foreach (var (key, value) in purchase.CustomMetadata)
                payload[key] = value;
            _store.SetPayload(payload);
            var bought = await _store.Buy(purchase, product.ProductType, replacedSku);
            // The app store may have returned a purchase that was paid for earlier. Listeners must not receive it as well.
            bought.IfSuccess(_pendingPurchases.Discard);
            return bought;
        }
        finally
        {
            // Also runs if the store call throws; a flag left set would cancel each later
            // purchase. Restoring the payload keeps this purchase's metadata from being attached
            // to the next one.
            _isBuying = false;
            _store.SetPayload(_metadata);
        }
    }

    public async Task<Result<IReadOnlyList<Purchase>>> RestorePurchases()
    {
        if (IsInitialized)
            return await _store.RestorePurchases();
        // The start time shows how far the game got: 0 means that initialisation never began,
        // another value that it began but is not in effect.
        Report("FlowStart_NotInitialized", new Dictionary<string, string> { ["initStartTime"] = Format(_initializationStart), ["method"] = nameof(RestorePurchases) });
        return Result<IReadOnlyList<Purchase>>.Error(Log(new PurchaseError(PurchaseErrorType.NotInitialized, "The sdk was not initialized")));
    }

    public IReadOnlyList<Product> GetProductsList()
    {
        if (!IsInitialized)
            return LoadCachedProducts();
        var list = _store.GetProductsList();
        if (string.IsNullOrWhiteSpace(list))
        {
            _platform.Logger.LogError("Purchases: products list not found.");
            return [];
        }
        // Entries are separated by '|'. Read returns null for one that it cannot use and OfType
        // drops it, so a bad entry does not cost the others.
        return [.. list.Split('|').Select(Read).OfType<Product>()];
    }

    public async Task<Result<LoadedProducts>> RequestProducts()
    {
        _platform.Logger.LogInfo("[Purchases] Updating products");
        var response = await _store.RequestProducts();
        return response.Select(unavailable =>
        {
            var products = GetProductsList();
            // Saved so that the next session can show these prices before the store has responded.
            CacheProducts(products);
            // A response of "a|b" gives two SKUs. Without the option, an empty response would give
            // one blank SKU.
            return new LoadedProducts(products, unavailable.Split('|', StringSplitOptions.RemoveEmptyEntries));
        });
    }

    public void Dispose()
    {
        _platform.Identification.PlayerUpdated -= SetPlayer;
        // Rejects further purchases because no one would receive the app store's response.
        IsInitialized = false;
        // Emptying the SKUs is what stops further purchases, because BuyAndReplace looks here and
        // not at IsInitialized.
        _configurations.Clear();
        _platform.Host.Post(() => _store.Object.Destroy());
    }

    private static string Format(long number) => number.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Expects name;sku;price;currency;value and ignores further fields.
    /// "Gems;gems_1;$1.99;USD;1.99" gives a PriceValue of 1.99 if gems_1 is configured; a value
    /// that is not a number gives 0. Too few fields or an unknown SKU give null and a warning.
    /// </summary>
    private Product? Read(string text)
    {
        if (text.Split(';') is [var name, var sku, var price, var currency, var value, ..] && _configurations.TryGetValue(sku, out var configuration))
            return new Product(
                sku,
                name,
                price,
                float.TryParse(value, CultureInfo.InvariantCulture, out var number) ? number : 0,
                currency,
                configuration.ProductType);
        _platform.Logger.LogWarning($"[Purchases] The device's store has sent an invalid product: {text}");
        return null;
    }

    /// <summary>
    /// A null result or malformed JSON counts as an empty list, so a damaged cache does not stop
    /// the game from asking for products.
    /// </summary>
    private IReadOnlyList<Product> LoadCachedProducts()
    {
        try
        {
            return TolerantReader.Read<List<Product>>(_platform.Host.Preferences.Get(CacheKey)) ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }

    private void CacheProducts(IReadOnlyList<Product> products) => _platform.Host.Preferences.Set(CacheKey, JsonConvert.SerializeObject(products));

    private void SetPlayer(IPlatformPlayer player)
    {
        // A blank ID is not passed on, so the store keeps the one it was given before.
        if (string.IsNullOrWhiteSpace(player.AccountId))
            _platform.Logger.LogWarning("[Purchases] PlayerId is empty! please make sure you set this information. It is very important for analytics!");
        else
            _store.SetPlayerId(player.AccountId);
    }

    /// <summary>
    /// Returns its argument so that callers can log an error and return it in one expression.
    /// </summary>
    private PurchaseError Log(PurchaseError error)
    {
        _platform.Logger.LogError($"[Purchases] A problem occured :{error.Error} reason: {error.Message}");
        return error;
    }

    private void Report(string name, IReadOnlyDictionary<string, string> parameters) => _platform.Analytics.Report($"purchases:{name}", parameters);
}
