using Engine;
using Orvalis.Platform.Account;
using Orvalis.Platform.ApplicationEvents;
using Orvalis.Platform.Clans;
using Orvalis.Platform.CloudSave;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.DeepLinks;
using Orvalis.Platform.Economy;
using Orvalis.Platform.Logging;
using Orvalis.Platform.Metagame;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Notifications;
using Orvalis.Platform.Purchases;
using Orvalis.Platform.Telemetry;
using Orvalis.Platform.Threading;
using Orvalis.Platform.UserAcquisition;
using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Holds every service of the one platform that a host has. The core services are always there, the others when the game switched them on.</summary>
internal sealed class OrvalisPlatform(EngineHost host, PlatformEnvironment environment) : IOrvalisPlatform, IPlatformExperimental
{
    public EngineHost Host => host;

    public PlatformEnvironment Environment => environment;

    /// <summary>Where the services keep their files.</summary>
    public required string StoragePath { get; init; }

    public required PlatformThreading Threading { get; init; }

    public required PlatformApplicationEvents ApplicationEvents { get; init; }

    public required PlatformAccountManager Account { get; init; }

    public required PlatformDeviceInfo DeviceInfo { get; init; }

    public required PlatformIdentification Identification { get; init; }

    public required PlatformLogger Logger { get; init; }

    public required PlatformNetworking NetworkClient { get; init; }

    public required PlatformTelemetry Telemetry { get; init; }

    public required IPlayerConsent PlayerConsent { get; init; }

    public required TrackingTransparencyService TrackingTransparency { get; init; }

    public required Facebook Facebook { get; init; }

    public required CloudSaveClient CloudSave { get; init; }

    public required PlayerProfileManager PlayerProfileManager { get; init; }

    /// <summary>Compares the identification with the one that may take its place.</summary>
    public required IdentificationAlternateInstrumentation IdentificationInstrumentation { get; init; }

    public RemoteLogger? RemoteLogger { get; init; }

    public Analytics.IAnalytics? Analytics { get; set; }

    public Qel.Modules.IAnalytics? LegacyAnalytics { get; set; }

    public IAdjust? Adjust { get; set; }

    public SingularImp? Singular { get; set; }

    public ConfigurationManager? Configuration { get; set; }

    public IUserReport? UserReport { get; set; }

    public IAudiences? Audiences { get; set; }

    public NotificationCenter? NotificationCenter { get; set; }

    public ILeaderboardsService? Leaderboards { get; set; }

    public DeepLinkService? DeepLink { get; set; }

    public IFriendsService? Friends { get; set; }

    public MetagameConnection? MetagameConnection { get; set; }

    public IClansCenter? Clans { get; set; }

    public Wallet? Wallet { get; set; }

    public Store? Store { get; set; }

    public PurchasesService? Purchases { get; set; }

    public RemoteConfig? RemoteConfig { get; set; }

    public PlayerTests? ABTest { get; set; }

    IPlatformAccountManager IOrvalisPlatform.Account => Account;

    IPlatformDeviceInfo IOrvalisPlatform.DeviceInfo => DeviceInfo;

    IPlatformIdentification IOrvalisPlatform.Identification => Identification;

    IPlatformLogger IOrvalisPlatform.Logger => Logger;

    IPlatformNetworking IOrvalisPlatform.NetworkClient => NetworkClient;

    IPlatformTelemetry IOrvalisPlatform.Telemetry => Telemetry;

    ITrackingTransparency IOrvalisPlatform.TrackingTransparency => TrackingTransparency;

    IFacebook IOrvalisPlatform.Facebook => Facebook;

    IPlatformCloudSave IOrvalisPlatform.CloudSave => CloudSave;

    IPlayerProfileManager IOrvalisPlatform.PlayerProfileManager => PlayerProfileManager;

    ISingular? IOrvalisPlatform.Singular => Singular;

    INotificationCenter? IOrvalisPlatform.NotificationCenter => NotificationCenter;

    IDeepLinkService? IOrvalisPlatform.DeepLink => DeepLink;

    IConfiguration? IOrvalisPlatform.Configuration => Configuration;

    IMetagameConnection? IOrvalisPlatform.MetagameConnection => MetagameConnection;

    IPlatformExperimental IOrvalisPlatform.Experimental => this;

    IPlatformCloudSave IPlatformExperimental.CloudSave => CloudSave;

    IPlayerProfileManager IPlatformExperimental.PlayerProfileManager => PlayerProfileManager;

    ISingular? IPlatformExperimental.Singular => Singular;

    IWallet? IOrvalisPlatform.Wallet => Wallet;

    IStore? IOrvalisPlatform.Store => Store;

    IPurchases? IOrvalisPlatform.Purchases => Purchases;

    /// <summary>Ends everything that goes on by itself, so that the host can build another platform.</summary>
    public void Dispose()
    {
        Shared(host) = null;
        (Analytics as IDisposable)?.Dispose();
        NotificationCenter?.Dispose();
        Singular?.Dispose();
        Configuration?.Dispose();
        RemoteConfig?.Dispose();
        MetagameConnection?.Dispose();
        DeepLink?.Dispose();
        Purchases?.Dispose();
        Telemetry.Dispose();
        RemoteLogger?.Dispose();
        ApplicationEvents.Dispose();
        Account.Dispose();
        NetworkClient.Dispose();
        Logger.Dispose();
    }

    /// <summary>The platform of a host that has one.</summary>
    internal static ref OrvalisPlatform? Shared(EngineHost host) => ref host.Service<Registration>().Platform;

    private sealed class Registration
    {
        public OrvalisPlatform? Platform;
    }
}
