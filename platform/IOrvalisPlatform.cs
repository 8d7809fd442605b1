using Orvalis.Platform.Account;
using Orvalis.Platform.Clans;
using Orvalis.Platform.Networking;
using Orvalis.Platform.UserAcquisition;

namespace Orvalis.Platform;

/// <summary>
/// The platform's services. The properties of optional services are null if the game has not enabled them, or if they could not
/// start.
/// </summary>
public interface IOrvalisPlatform : IDisposable
{
    PlatformEnvironment Environment { get; }

    /// <summary>Returns the service of the given type, or null if it is not enabled or could not start.</summary>
    T? Find<T>() where T : class;

    IPlatformAccountManager Account => Find<IPlatformAccountManager>()!;

    IPlatformDeviceInfo DeviceInfo => Find<IPlatformDeviceInfo>()!;

    IPlatformIdentification Identification => Find<IPlatformIdentification>()!;

    IPlatformLogger Logger => Find<IPlatformLogger>()!;

    IPlatformNetworking NetworkClient => Find<IPlatformNetworking>()!;

    IPlatformTelemetry Telemetry => Find<IPlatformTelemetry>()!;

    IPlayerConsent PlayerConsent => Find<IPlayerConsent>()!;

    ITrackingTransparency TrackingTransparency => Find<ITrackingTransparency>()!;

    IFacebook Facebook => Find<IFacebook>()!;

    IPlatformCloudSave CloudSave => Find<IPlatformCloudSave>()!;

    IPlayerProfileManager PlayerProfileManager => Find<IPlayerProfileManager>()!;

    Analytics.IAnalytics? Analytics => Find<Analytics.IAnalytics>();

    /// <summary>Lets the modules report to the platform's analytics.</summary>
    Qel.Modules.IAnalytics? LegacyAnalytics => Find<Qel.Modules.IAnalytics>();

    ISingular? Singular => Find<ISingular>();

    IAdjust? Adjust => Find<IAdjust>();

    IConfiguration? Configuration => Find<IConfiguration>();

    IUserReport? UserReport => Find<IUserReport>();

    IAudiences? Audiences => Find<IAudiences>();

    INotificationCenter? NotificationCenter => Find<INotificationCenter>();

    ILeaderboardsService? Leaderboards => Find<ILeaderboardsService>();

    IDeepLinkService? DeepLink => Find<IDeepLinkService>();

    IFriendsService? Friends => Find<IFriendsService>();

    IMetagameConnection? MetagameConnection => Find<IMetagameConnection>();

    [Obsolete("Use OrvalisPlatform instead")]
    IPlatformExperimental Experimental { get; }

    IClansCenter? Clans => Find<IClansCenter>();

    IWallet? Wallet => Find<IWallet>();

    IStore? Store => Find<IStore>();

    IPurchases? Purchases => Find<IPurchases>();
}
