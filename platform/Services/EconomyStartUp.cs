using Engine.Loop;
using Orvalis.Platform.Account;
using Orvalis.Platform.Purchases;

namespace Orvalis.Platform.Economy;

/// <summary>
/// Initialises the wallet and the store when the player signs in, and again whenever the account changes. If the game has no
/// store, the purchase service is initialised immediately.
/// </summary>
internal sealed class EconomyStartUp(OrvalisPlatform platform, Wallet? wallet, Store? store) : IDisposable
{
    private CancellationTokenSource _initialization = new();
    private string? _account;

    /// <summary>Creates the store. If there is a wallet, players pay with it unless the game's options specify something else.</summary>
    public static Store CreateStore(OrvalisPlatform platform, StoreOptions options)
    {
        var adapter = platform.Find<Wallet>() is { } wallet ? new WalletStoreAdapter(wallet) : null;
        return new Store(platform, options, adapter, adapter);
    }

    /// <summary>
    /// Returns the purchase service if the game has a store. Otherwise, adds the service directly, so that analytics does not
    /// list it.
    /// </summary>
    public static PurchasesService? CreatePurchases(OrvalisPlatform platform, PurchasesOptions? options)
    {
        var hasStore = platform.Find<Store>() != null;
        if (hasStore && options != null)
            platform.Logger.LogWarning("PurchasesOptions will be ignored because StoreOptions are set.");
        if (hasStore)
            return new PurchasesService(platform);
        if (options != null && platform.Analytics != null)
            platform.Add(new PurchasesService(platform) { Options = options });
        return null;
    }

    public static void Start(OrvalisPlatform platform)
    {
        var (wallet, store) = (platform.Find<Wallet>(), platform.Find<Store>());
        if (wallet != null || store != null)
            platform.Add(new EconomyStartUp(platform, wallet, store)).WaitForPlayer();
        if (platform.Find<PurchasesService>() is { Options: { } options } purchases)
            Start(platform, purchases, options).Detach();
    }

    /// <summary>Cancels the running initialisation.</summary>
    public void Dispose() => _initialization.Cancel();

    private void WaitForPlayer()
    {
        if (wallet != null && store?.Options.Charger != null)
            platform.Logger.LogWarning("Wallet has been enabled, but your game provided a charger through StoreOptions.The charger provided through store options will be used instead of the charger from Wallet.");
        if (wallet != null && store?.Options.CurrencyConverter != null)
            platform.Logger.LogWarning("Wallet has been enabled, but your game provided a currency converter through StoreOptions.The currency converter provided through store options will be used instead of the currency converter from Wallet.");
        // Unlike OnAuthenticated, this event is also raised if the player recovers an account after a failed sign-in.
        platform.Identification.PlayerUpdated += _ => InitializeForPlayer();
        platform.Account.OnFailedToAuthenticate += error => wallet?.Options.Initialized.Raise(
            wallet,
            new WalletError(WalletErrorType.NotInitialized, error.Message));
        if (platform.Account.AuthenticationStatus == AuthenticationStatus.Authenticated)
            InitializeForPlayer();
    }

    /// <summary>Initialises the wallet and the store for the current player. Cancels a running initialisation for the previous one.</summary>
    private void InitializeForPlayer()
    {
        var account = platform.Identification.Player.AccountId;
        if (platform.IsDisposed || _account == account)
            return;
        _account = account;
        _initialization.Cancel();
        _initialization = new CancellationTokenSource();
        wallet?.Initialize(_initialization.Token).Detach();
        store?.Initialize(_initialization.Token).Detach();
    }

    private static async Task Start(OrvalisPlatform platform, PurchasesService purchases, PurchasesOptions options)
    {
        if (await purchases.Initialize(options) is { } error)
            platform.Logger.LogError($"Purchases initialization failed. Error={error}");
        else
            platform.Logger.LogDebug("Purchases initialization succeeded.");
    }
}
