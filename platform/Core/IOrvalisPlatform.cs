/*
 * Gives games a single object from which they reach the platform's services. The accessors have no
 * setters, so callers cannot exchange a service through this interface. Nullable types mark the
 * services that need a null check before use. The interface is disposable, so code that owns the
 * platform can also end it.
 */
using Orvalis.Platform.Account;
using Orvalis.Platform.Clans;
using Orvalis.Platform.Networking;
using Orvalis.Platform.UserAcquisition;

namespace Orvalis.Platform;

/// <summary>The built platform: one accessor for each service, null where a service is not switched on.</summary>
public interface IOrvalisPlatform : IDisposable
{
    PlatformEnvironment Environment { get; }

    IPlatformAccountManager Account { get; }

    IPlatformDeviceInfo DeviceInfo { get; }

    IPlatformIdentification Identification { get; }

    IPlatformLogger Logger { get; }

    IPlatformNetworking NetworkClient { get; }

    IPlatformTelemetry Telemetry { get; }

    IPlayerConsent PlayerConsent { get; }

    ITrackingTransparency TrackingTransparency { get; }

    IFacebook Facebook { get; }

    IPlatformCloudSave CloudSave { get; }

    IPlayerProfileManager PlayerProfileManager { get; }

    /// <summary>
    /// From here on the accessors are nullable, apart from Experimental, while those above can be
    /// used without a check.
    /// </summary>
    Analytics.IAnalytics? Analytics { get; }

    /// <summary>The platform's analytics as the older modules know them.</summary>
    Qel.Modules.IAnalytics? LegacyAnalytics { get; }

    ISingular? Singular { get; }

    IAdjust? Adjust { get; }

    IConfiguration? Configuration { get; }

    IUserReport? UserReport { get; }

    IAudiences? Audiences { get; }

    INotificationCenter? NotificationCenter { get; }

    ILeaderboardsService? Leaderboards { get; }

    IDeepLinkService? DeepLink { get; }

    IFriendsService? Friends { get; }

    IMetagameConnection? MetagameConnection { get; }

    /// <summary>
    /// The attribute does not request an error, so code that uses this accessor still compiles,
    /// with a warning.
    /// </summary>
    [Obsolete("Use OrvalisPlatform instead")]
    IPlatformExperimental Experimental { get; }

    IClansCenter? Clans { get; }

    IWallet? Wallet { get; }

    IStore? Store { get; }

    IPurchases? Purchases { get; }
}
