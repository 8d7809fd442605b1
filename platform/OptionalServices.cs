/*
 * Pairs each optional service with a function that creates it from the platform and the options
 * that the game stored. The builder walks the list from the top, skips services that were not
 * enabled and adds each new instance to the platform before it goes on. A factory can therefore
 * look up core services and those from earlier entries, and several return null when one they need
 * is missing.
 */
using Orvalis.Platform.Analytics;
using Orvalis.Platform.Clans;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.DeepLinks;
using Orvalis.Platform.Economy;
using Orvalis.Platform.Friends;
using Orvalis.Platform.Leaderboards;
using Orvalis.Platform.Metagame;
using Orvalis.Platform.Notifications;
using Orvalis.Platform.UserReports;

namespace Orvalis.Platform;

/// <summary>
/// The services that a game can enable, in the order in which they start. When a service is created, the ones after it
/// do not exist yet.
/// </summary>
internal static class OptionalServices
{
    /// <summary>
    /// Notifications, Adjust, Wallet and Store look up analytics, and Friends looks up the deep
    /// link service, so these entries must stay below the ones they need. If DeepLink came after
    /// Friends, Find would return null and Friends would be left out even in a game that enabled
    /// both.
    /// </summary>
    public static IReadOnlyList<OptionalService> All { get; } =
    [
        Define<AnalyticsOptions>(PlatformService.Analytics, PlatformAnalytics.Create),
        Define(PlatformService.Singular, SingularImp.Create),
        Define(PlatformService.Leaderboards, static platform => new LeaderboardsService(platform)),
        Define<NotificationCenterOptions>(
            PlatformService.Notifications,
            static (platform, options) => platform.Analytics is { } analytics ? new NotificationCenter(platform, options, analytics) : null),
        Define<AdjustOptions>(PlatformService.Adjust, static (platform, _) => platform.Analytics != null ? new Adjust(platform.Logger) : null),
        Define<DeepLinkConfig>(PlatformService.DeepLink, static (platform, config) => config.IsConfigValid() ? new DeepLinkService(platform, config) : null),
        Define<FriendsOptions>(
            PlatformService.Friends,
            static (platform, options) => platform.Find<DeepLinkService>() is { } links ? new FriendsService(platform, links, options) : null),
        Define(PlatformService.UserReport, static platform => new UserReport(platform)),
        Define<ConfigurationOptions>(PlatformService.Configuration, ConfigurationManager.Create),
        Define<MetagameConnectionOptions>(PlatformService.MetagameConnection, static (platform, options) => new MetagameConnection(platform, options)),
        Define<WalletOptions>(PlatformService.Wallet, static (platform, options) => HasAnalytics(platform, options) ? new Wallet(platform, options) : null),
        Define<StoreOptions>(
            PlatformService.Store,
            static (platform, options) => HasAnalytics(platform, options) ? EconomyStartUp.CreateStore(platform, options) : null),
        Define<PurchasesOptions?>(PlatformService.Purchases, EconomyStartUp.CreatePurchases),
        Define<ClansOptions>(PlatformService.Clans, static (platform, options) => new ClansCenter(platform, options)),
        Define<AudienceOptions>(PlatformService.Audience, Audiences.Create),
    ];

    /// <summary>
    /// For services without options. The stored value, which the builder leaves null for them, is
    /// dropped.
    /// </summary>
    private static OptionalService Define(PlatformService name, Func<OrvalisPlatform, object?> create) => new(name, (platform, _) => create(platform));

    /// <summary>
    /// The cast relies on the builder storing a TOptions under the same name. Another type fails
    /// only when the service starts, not when the game enables it. Purchases accepts null, which is
    /// stored when the game enables just the store.
    /// </summary>
    private static OptionalService Define<TOptions>(PlatformService name, Func<OrvalisPlatform, TOptions, object?> create) =>
        new(name, (platform, options) => create(platform, (TOptions)options!));

    /// <summary>
    /// The warning names the type of the options, such as WalletOptions, to show which setting had
    /// no effect. The options must not be null, because GetType is called on them when analytics is
    /// missing.
    /// </summary>
    private static bool HasAnalytics(OrvalisPlatform platform, object options)
    {
        if (platform.Analytics == null)
            platform.Logger.LogWarning($"{options.GetType().Name} was set but not all dependencies are initialized.");
        return platform.Analytics != null;
    }
}

/// <param name="Create">
/// Creates the service with its options. Returns null if there is no service to add, for example because it requires another one that
/// is missing.
/// </param>
internal sealed record OptionalService(PlatformService Name, Func<OrvalisPlatform, object?, object?> Create);
