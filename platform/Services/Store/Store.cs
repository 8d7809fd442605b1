/*
 * Runs the game's store: it fetches the catalogue and pending orders, sells products and claims
 * what was paid for. Initialize must come first; while IsReady is false, the other calls return a
 * NotInitialized error or null. Fetched data passes through StoreServer into the shared
 * StoreCache, from which the getters and the purchase by ID read. Purchases go to PurchaseAttempts
 * and claims to OrderClaims, which also records app store purchases that arrive without a waiting
 * caller.
 */
using Engine.Loop;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

internal sealed class Store : IStore
{
    /// <summary>The only source of offers that the store accepts.</summary>
    private const string OfferSource = "MonetizationTools";

    private readonly OrvalisPlatform _platform;
    /// <summary>
    /// Serves the calls made after start-up. Initialize builds its own client, because its requests
    /// are retried until they are answered.
    /// </summary>
    private readonly StoreServer _server;
    private readonly StoreCache _cache;
    private readonly OrderClaims _claims;
    private readonly Checkout _checkout;
    private readonly PurchaseAttempts _attempts;
    /// <summary>
    /// The most recent run of ClaimAll, finished or not. Null until the first claim and again after
    /// Initialize.
    /// </summary>
    private Task<Result<IReadOnlyList<Order>>>? _claiming;
    /// <summary>
    /// Only affects the wording of the error that IsReady logs.
    /// </summary>
    private bool _initializing;

    /// <summary>Whether the prices in the app store have been requested. They are the same for all accounts.</summary>
    private bool _hasRequestedPrices;

    /// <param name="charger">Charges the player if the game's options contain no charger.</param>
    /// <param name="converter">Converts currencies if the game's options contain no converter.</param>
    public Store(OrvalisPlatform platform, StoreOptions options, ICharger? charger = null, ICurrencyConverter? converter = null)
    {
        var defaults = new NullAdapters(platform.Logger);
        charger = options.Charger ?? charger ?? defaults;
        Options = options;
        Cheats = options.AllowsCheats ? new StoreCheats(platform) : null;
        _platform = platform;
        _server = new StoreServer(platform);
        _cache = new StoreCache(platform.Logger);
        _claims = new OrderClaims(platform, _server, options.ContentGiver ?? defaults);
        _checkout = new Checkout(
            platform,
            _cache,
            _server,
            _claims,
            charger,
            options.WebhookCredential is { } credential ? new PurchaseWebhook(platform, credential) : null);
        _checkout.OnIapPendingInSessionChanged += isPending => OnIapPendingInSessionChanged.Raise(isPending);
        // ClaimPendingOrders is passed as a delegate so that claims which PurchaseAttempts starts
        // through it join a run already in progress.
        _attempts = new PurchaseAttempts(
            platform,
            _cache,
            _checkout,
            _claims,
            ClaimPendingOrders,
            charger,
            options.CurrencyConverter ?? converter ?? defaults,
            options.ConversionConfirmationHook ?? defaults,
            options.CallIapToAcquireCurrencyHook ?? defaults);
    }

    public event Action<bool>? OnIapPendingInSessionChanged;

    public StoreOptions Options { get; }

    public bool IsInitialized { get; private set; }

    public bool IsIapPendingInSession => _checkout.IsIapPendingInSession;

    /// <summary>Tools for developers. Null in builds for players.</summary>
    public StoreCheats? Cheats { get; }

    /// <summary>
    /// Prepares the store for the current player and retries until the server accepts or rejects the requests. Discards the
    /// pending orders of the previous player, because only that player can claim them.
    /// </summary>
    /// <param name="token">Cancelled when another account signs in or the platform is disposed of.</param>
    public Task Initialize(CancellationToken token = default)
    {
        // Without this, the next player's first claim could join a run that was started for the
        // previous player and is still in progress.
        _claiming = null;
        _cache.PendingOrders = new PendingOrders();
        var server = new StoreServer(_platform, PlatformNetworkingOptions.RetryUntilAnswered(token));
        // Once prices have been requested, only the catalogue and the orders are fetched, and the
        // cache merges the known prices back in. The other path leaves the orders empty until
        // RequestPendingOrders or ClaimPendingOrders is called.
        return _hasRequestedPrices ? Task.WhenAll(FetchContent(server), FetchOrders(server)) : FetchContentAndPrices(server, token);
    }

    /// <summary>Fetches the catalogue and then the prices from the app store.</summary>
    private async Task FetchContentAndPrices(StoreServer server, CancellationToken token)
    {
        _initializing = true;
        var fetched = await FetchContent(server);
        // Stops before the flag below is set, so the next Initialize takes the full path again.
        token.ThrowIfCancellationRequested();
        if (fetched.Exception is Error error)
        {
            _platform.Logger.LogError($"[Store] Failed to initialize the Store service because the Store content could not be fetched: {error}");
            _initializing = false;
            _platform.ReportInitialized(Options.StoreInitialized, null, error);
            return;
        }
        // Set before the wait for the app store, so that an account change during the wait takes
        // the short path in Initialize and does not subscribe or initialize the purchases a second
        // time.
        _hasRequestedPrices = true;
        var products = fetched.Value.ProductSkus.Values.Select(static sku =>
            new ProductConfiguration(sku.Sku, sku.IsNonConsumable ? ProductType.NonConsumableInAppPurchase : ProductType.ConsumableInAppPurchase));
        var purchases = _platform.Find<Purchases.PurchasesService>()!;
        // Subscribed before the purchases are initialized, so that a purchase reported during
        // start-up is recorded as well.
        purchases.PendingPurchaseSucceeded += OnPendingPurchaseSucceeded;
        var failure = await purchases.Initialize(new PurchasesOptions([.. products], null, Options.StartPurchaseTimeoutInSeconds), "store");
        if (failure == null)
        {
            SetLocalizedPrices(purchases.GetProductsList());
            _platform.Logger.LogInfo("[Store] Purchases initialization succeeded.");
            _platform.Logger.LogInfo("[Store] Store service was successfully initialized");
        }
        else
        {
            _platform.Logger.LogError($"[Store] Purchases initialization failed. Error={failure}");
            _platform.Logger.LogError("[Store] Failed to initialize the Store service because Purchases initialization failed.");
        }
        // Even without the app store, players can pay with currencies.
        IsInitialized = true;
        _initializing = false;
        // A failure of the app store is reported as an error although IsInitialized is already
        // true. The store remains usable, but its products have no LocalizedPrice.
        _platform.ReportInitialized(
            Options.StoreInitialized,
            failure == null ? this : null,
            failure == null ? null : new Error($"PurchasesInitFailureOnStore:{failure.Error}", failure.Message));
    }

    public Task<Result<StoreContent>> RequestStoreContent() => IsReady() ? FetchContent(_server) : NotReady<StoreContent>();

    public StoreContent? GetStoreContent() => IsReady() ? _cache.Content : null;

    public async Task<Result<IReadOnlyList<Order>>> RequestPendingOrders() =>
        IsReady() ? (await FetchOrders(_server)).Select(static orders => orders.ToList()) : await NotReady<IReadOnlyList<Order>>();

    /// <summary>
    /// Null means that the store is not ready. An empty list means that no orders are cached, as
    /// after a change of account.
    /// </summary>
    public IReadOnlyList<Order>? GetPendingOrders() => IsReady() ? _cache.PendingOrders.ToList() : null;

    /// <summary>
    /// A finished run is not reused, whether it succeeded or failed: the next call fetches and
    /// claims afresh.
    /// </summary>
    public Task<Result<IReadOnlyList<Order>>> ClaimPendingOrders()
    {
        if (!IsReady())
            return NotReady<IReadOnlyList<Order>>();
        // While orders are being claimed, further callers get the same result. Otherwise, the same orders would be claimed twice.
        if (_claiming is not { IsCompleted: false })
            _claiming = ClaimAll();
        return _claiming;
    }

    /// <summary>
    /// Returns only the orders it tried to claim. They show IsClaimed as false, because the flag
    /// dates from the fetch.
    /// </summary>
    private async Task<Result<IReadOnlyList<Order>>> ClaimAll()
    {
        var fetched = await FetchOrders(_server);
        if (!fetched.IsSuccessful)
            return Result<IReadOnlyList<Order>>.Error(fetched.Exception);
        foreach (var order in fetched.Value.IapOrders.Where(static order => order.IsClaimed || order.IsRefunded))
            _claims.RemoveOpenOrder(order);
        // Copied to an array because IapOrders builds new records on each enumeration, and the
        // orders are needed again below.
        IapOrder[] orders = [.. fetched.Value.IapOrders.Where(static order => order is { IsClaimed: false, IsRefunded: false })];
        var claims = await Task.WhenAll(orders.Select(order => _claims.Claim(order, deliversContent: true)));
        // The wallet's service only adds currencies once their order has been closed, so the balance on this device may lack them.
        if (orders.Length > 0 && _platform.Find<IBalanceTracker>() is { } balance)
        {
            balance.MarkUncertain();
            await balance.EnsureUpToDate();
        }
        // One failed claim turns the whole result into an error, although the others may have
        // succeeded. If the second and third of three claims fail, the caller gets the error of
        // the second, since Task.WhenAll keeps the order of the array.
        return claims.FirstOrDefault(static claim => !claim.IsSuccessful).Exception is { } error
            ? Result<IReadOnlyList<Order>>.Error(error)
            : Result<IReadOnlyList<Order>>.Success([.. orders.Select(static order => order.ToOrder())]);
    }

    public Task<Result<Content>> Buy(PurchaseParams purchase)
    {
        if (!IsReady())
            return NotReady<Content>();
        return _cache.Find(purchase.ProductId) is { } product ? _attempts.Buy(product, purchase) : Fail<Content>(Errors.ProductNotFound);
    }

    /// <summary>
    /// Takes the offer as given, without looking it up in the cache. A catalogue product with an
    /// empty source ends in UnrecognizedSource.
    /// </summary>
    public Task<Result<Content>> Buy(Product? product, PurchaseParams purchase)
    {
        if (!IsReady())
            return NotReady<Content>();
        if (product == null)
        {
            _platform.Logger.LogError("[Store] The offer product is null.");
            return Fail<Content>(Errors.ProductNotFound);
        }
        if (product.Source != OfferSource)
        {
            _platform.Logger.LogError($"[Store] The product source is unsupported. The Store only accepts offers from Monetization Tools ({OfferSource}).");
            return Fail<Content>(Errors.UnrecognizedSource);
        }
        if (purchase.ProductId != product.Id)
            _platform.Logger.LogWarning("[Store] The offer product identifier does not match the product identifier from purchase parameters. The product identifier from purchase parameters will be ignored.");
        // The copy makes both arguments name the same product: with product "a" and parameters for
        // "b", the attempt is made for "a". The caller's record stays unchanged.
        return _attempts.Buy(product, purchase with { ProductId = product.Id });
    }

    private static Task<Result<T>> Fail<T>(Error error) => Task.FromResult(Result<T>.Error(error));

    private static Task<Result<T>> NotReady<T>() => Fail<T>(Errors.NotInitialized);

    /// <summary>
    /// Logs an error whenever it returns false. IsInitialized is not reset when the account
    /// changes, so the store stays ready while Initialize runs again.
    /// </summary>
    private bool IsReady()
    {
        // Once the platform has been disposed of, a purchase would cost money, but nothing could be delivered.
        var isReady = IsInitialized && !_platform.IsDisposed;
        if (!isReady)
            _platform.Logger.LogError($"[Store] You're trying to access a Store feature but the Store is {(_initializing ? "initializing" : "not initialized yet.")}");
        return isReady;
    }

    private async Task<Result<StoreContent>> FetchContent(StoreServer server)
    {
        var response = await new StoreConfigurationProvider(server).RequestStoreContent();
        if (!response.IsSuccessful)
            return response;
        _cache.SetContent(response.Value);
        _platform.Report(() => new Catalog.Modules.Store.StoreContentUpdated { ProductIds = { _cache.Content.Products.Select(static product => product.Id) } });
        // Returns the cached catalogue instead of the response, because only the cache has merged
        // the localized prices into it.
        return Result<StoreContent>.Success(_cache.Content);
    }

    /// <summary>
    /// Stores a purchase that no caller is waiting for. Its content can be claimed as soon as the store's server knows about
    /// the payment.
    /// </summary>
    private void OnPendingPurchaseSucceeded(Purchases.Purchase purchase)
    {
        if (purchase.Sku.Length == 0)
        {
            _platform.Logger.LogError("[Store] IAP purchase event got a null response");
            return;
        }
        _platform.Logger.LogWarning($"[Store] IAP Purchase Event completed for sku that was never request: {purchase.Sku}");
        // The first product wins if several share the SKU. If none matches, the order is still
        // recorded, but with neither product ID nor content.
        var product = _cache.Content.Products.FirstOrDefault(product => product.Price.Sku == purchase.Sku);
        _claims.AddOpenOrder(new IapOrder
        {
            Id = purchase.OrderId,
            TransactionId = purchase.OrderId,
            Sku = purchase.Sku,
            ProductId = product?.Id,
            Content = product?.Content,
        }, new Customer(_platform));
    }

    private async Task<Result<PendingOrders>> FetchOrders(StoreServer server)
    {
        _platform.Logger.LogDebug("[Store] Requesting PendingOrders from server.");
        var response = await server.Call(StoreEndpoints.GetPendingOrders, null);
        // Only a successful response replaces the cached orders; after an error they stay as they
        // were.
        return response.Select(orders => _cache.PendingOrders = orders);
    }

    private void SetLocalizedPrices(IEnumerable<Purchases.Product> products)
    {
        var prices = new Dictionary<string, LocalizedPrice>();
        foreach (var product in products)
        {
            _platform.Logger.LogInfo($"[Store] Localized price {product.Price} found for SKU {product.Sku}.");
            prices[product.Sku] = new LocalizedPrice(product.Sku, product.Price, product.PriceValue, product.CurrencyCode);
        }
        _cache.SetLocalizedPrices(prices);
    }
}
