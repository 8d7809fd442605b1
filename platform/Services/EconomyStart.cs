using Engine.Loop;
using Orvalis.Platform.Account;
using Orvalis.Platform.Purchases;

namespace Orvalis.Platform.Economy;

/// <summary>Starts wallet and store once the player has signed in, and purchases without a store at once.</summary>
internal static class EconomyStart
{
    /// <summary>Makes the purchases of the store, or those of a game without one, which do not count as a service of their own.</summary>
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

    public static void Begin(OrvalisPlatform platform)
    {
        var (wallet, store) = (platform.Find<Wallet>(), platform.Find<Store>());
        if (wallet != null || store != null)
            BeginSignedIn(platform, wallet, store);
        if (platform.Find<PurchasesService>() is { Options: { } options } purchases)
            Begin(platform, purchases, options).Detach();
    }

    private static void BeginSignedIn(OrvalisPlatform platform, Wallet? wallet, Store? store)
    {
        if (wallet != null)
            platform.Identification.PlayerUpdated += wallet.Follow;
        if (wallet != null && store?.Options.Charger != null)
            platform.Logger.LogWarning("Wallet has been enabled, but your game provided a charger through StoreOptions.The charger provided through store options will be used instead of the charger from Wallet.");
        if (wallet != null && store?.Options.CurrencyConverter != null)
            platform.Logger.LogWarning("Wallet has been enabled, but your game provided a currency converter through StoreOptions.The currency converter provided through store options will be used instead of the currency converter from Wallet.");
        if (platform.Account.AuthenticationStatus == AuthenticationStatus.Authenticated)
        {
            Start();
            return;
        }
        platform.Account.OnAuthenticated += Start;
        platform.Account.OnFailedToAuthenticate += error => wallet?.Options.Initialized.Raise(wallet, new WalletError(WalletErrorType.NotInitialized, error.Message));

        void Start()
        {
            // A wallet that was there before follows the account by itself.
            if (wallet?.IsBegun == false)
                wallet.Initialize().Detach();
            var adapter = wallet == null ? null : new WalletStoreAdapter(wallet);
            store?.Initialize(adapter, adapter).Detach();
        }
    }

    private static async Task Begin(OrvalisPlatform platform, PurchasesService purchases, PurchasesOptions options)
    {
        if (await purchases.Initialize(options) is { } error)
            platform.Logger.LogError($"Purchases initialization failed. Error={error}");
        else
            platform.Logger.LogDebug("Purchases initialization succeeded.");
    }
}
