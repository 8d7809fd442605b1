using System.Diagnostics;
using Engine;
using Engine.Loop;
using Logging;
using Orvalis.Platform.Account;
using Orvalis.Platform.Account.Providers;
using Orvalis.Platform.Analytics;
using Orvalis.Platform.ApplicationEvents;
using Orvalis.Platform.Clans;
using Orvalis.Platform.CloudSave;
using Orvalis.Platform.Configuration;
using Orvalis.Platform.DeepLinks;
using Orvalis.Platform.Economy;
using Orvalis.Platform.Friends;
using Orvalis.Platform.Leaderboards;
using Orvalis.Platform.Logging;
using Orvalis.Platform.Metagame;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Notifications;
using Orvalis.Platform.Persistence;
using Orvalis.Platform.Purchases;
using Orvalis.Platform.Telemetry;
using Orvalis.Platform.Threading;
using Orvalis.Platform.UserAcquisition;
using Orvalis.Platform.UserReports;
using Orvalis.Platform.Utilities;
using Qel.Modules.Device;

namespace Orvalis.Platform;

/// <summary>Builds the platform with its core services and those that a game switches on. The running code must work for a host.</summary>
public sealed class OrvalisPlatformBuilder
{
    /// <summary>The optional services in the order in which they are built: some need an earlier one.</summary>
    private static readonly PlatformService[] OptionalServices =
    [
        PlatformService.Analytics,
        PlatformService.Singular,
        PlatformService.Leaderboards,
        PlatformService.Notifications,
        PlatformService.Adjust,
        PlatformService.DeepLink,
        PlatformService.Friends,
        PlatformService.UserReport,
        PlatformService.Configuration,
        PlatformService.MetagameConnection,
        PlatformService.Wallet,
        PlatformService.Store,
        PlatformService.Purchases,
        PlatformService.Clans,
        PlatformService.Audience,
    ];

    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("A platform belongs to a host; enter one first.");
    private readonly Dictionary<PlatformService, Func<OrvalisPlatform, bool>> _switchedOn = [];
    private readonly OrvalisPlatformOptions _options;
    private PlatformAccountManagerOptions _accountManagerOptions = new();
    private PlatformLoggerOptions _loggerOptions;
    private PlatformNetworkingOptions? _networkingOptions;
    private TelemetryOptions _telemetryOptions = new();
    private AnalyticsOptions? _analyticsOptions;
    private LiveOpsOptions? _liveOpsOptions;
    private PurchasesOptions? _purchasesOptions;
    private Action<IOrvalisPlatform, PlatformAuthenticationResult>? _authenticationResultHandler;
    private string _storagePath;
    private string? _playerAccountId;
    private bool _usesRemoteConfig;
    private bool _usesTests;

    public OrvalisPlatformBuilder(OrvalisPlatformOptions platformOptions)
    {
        const string aborting = "The Orvalis Platform API will explicitly state when a field or parameter is nullable. Aborting Orvalis Platform's initialization.";
        if (platformOptions == null)
            throw new ArgumentException($"Orvalis Platform cannot be built if 'OrvalisPlatformOptions' is null. {aborting}");
        if (platformOptions.ProjectId == null)
            throw new ArgumentException($"Orvalis Platform cannot be built if one or more of 'OrvalisPlatformOptions' fields are null. {aborting}");
        if (!Enum.IsDefined(platformOptions.Environment))
            throw new ArgumentException("Invalid 'PlatformEnvironment'. Aborting Orvalis Platform's initialization.");
        _options = platformOptions;
        _loggerOptions = PlatformLoggerOptions.DefaultOptions(platformOptions.Environment);
        _storagePath = Path.Combine(_host.DataFolder, $"{platformOptions.Environment}-Data");
    }

    public OrvalisPlatformBuilder WithAccountManagerOptions(PlatformAccountManagerOptions options) => With(() => _accountManagerOptions = options);

    public OrvalisPlatformBuilder WithLoggerOptions(PlatformLoggerOptions options) => With(() => _loggerOptions = options);

    public OrvalisPlatformBuilder WithNetworkingOptions(PlatformNetworkingOptions? options) => With(() => _networkingOptions = options);

    /// <summary>Takes the player over from the game, in place of the one that is stored.</summary>
    public OrvalisPlatformBuilder WithPlayer(string accountId) => With(() => _playerAccountId = accountId);

    public OrvalisPlatformBuilder WithCustomStoragePath(string storagePath) => With(() => _storagePath = storagePath);

    public OrvalisPlatformBuilder WithTelemetry(TelemetryOptions options) => With(() => _telemetryOptions = options);

    /// <summary>Adds somebody who hears how each attempt to sign in ends, unless the game signs the player in by itself.</summary>
    public OrvalisPlatformBuilder WithAuthenticationResultHandler(Action<IOrvalisPlatform, PlatformAuthenticationResult> handler) => With(() => _authenticationResultHandler += handler);

    /// <param name="veltoAppId">The game's name at the event service.</param>
    public OrvalisPlatformBuilder WithAnalytics(string veltoAppId, AnalyticsOptions? options = null)
    {
        _analyticsOptions = options ?? new AnalyticsOptions();
        return With(PlatformService.Analytics, platform => platform.Analytics = PlatformAnalytics.Create(platform, veltoAppId, _analyticsOptions));
    }

    public OrvalisPlatformBuilder WithAdjust() => With(PlatformService.Adjust, static platform => platform.Adjust = platform.Analytics != null ? new Adjust(platform.Logger) : null);

    public OrvalisPlatformBuilder WithSingular() => With(PlatformService.Singular, platform => platform.Singular = SingularImp.Create(platform));

    public OrvalisPlatformBuilder WithConfiguration(ConfigurationOptions options) => With(PlatformService.Configuration, platform => platform.Configuration = ConfigurationManager.Create(platform, options));

    public OrvalisPlatformBuilder WithUserReport() => With(PlatformService.UserReport, static platform => platform.UserReport = new UserReport(platform));

    public OrvalisPlatformBuilder WithLeaderboards() => With(PlatformService.Leaderboards, static platform => platform.Leaderboards = new LeaderboardsService(platform));

    /// <summary>Switches notifications on; they need analytics too.</summary>
    public OrvalisPlatformBuilder WithNotificationCenter(NotificationCenterOptions options) =>
        With(PlatformService.Notifications, platform => platform.NotificationCenter = platform.Analytics is { } analytics ? new NotificationCenter(platform, options, analytics) : null);

    public OrvalisPlatformBuilder WithDeepLink(DeepLinkConfig config) => With(PlatformService.DeepLink, platform => platform.DeepLink = config.IsConfigValid() ? new DeepLinkService(platform, config) : null);

    /// <summary>Switches friends on; their invitations travel as deep links.</summary>
    public OrvalisPlatformBuilder WithFriends(FriendsOptions options) => With(PlatformService.Friends, platform => platform.Friends = platform.DeepLink is { } links ? new FriendsService(platform, links, options) : null);

    /// <param name="stack">The group of servers that the game belongs to.</param>
    public OrvalisPlatformBuilder WithMetagameConnection(string host, int port, string stack, MetagameConnectionOptions? options = null)
    {
        options ??= new MetagameConnectionOptions();
        (options.Host, options.Port, options.HandshakeParameters["stack"]) = (host, port, stack);
        return With(PlatformService.MetagameConnection, platform => platform.MetagameConnection = new MetagameConnection(platform, options));
    }

    public OrvalisPlatformBuilder WithClans(ClansOptions options) => With(PlatformService.Clans, platform => platform.Clans = new ClansCenter(platform, options));

    public OrvalisPlatformBuilder WithWallet(WalletOptions options) => With(PlatformService.Wallet, platform => platform.Wallet = HasAnalytics(platform, nameof(WalletOptions)) ? new Wallet(platform, options) : null);

    /// <summary>Switches purchases for real money on, for games that do without the store.</summary>
    public OrvalisPlatformBuilder WithPurchases(PurchasesOptions options)
    {
        _purchasesOptions = options;
        return With(PlatformService.Purchases, CreatePurchases);
    }

    /// <summary>Switches the store on, and with it purchases for real money.</summary>
    public OrvalisPlatformBuilder WithStore(StoreOptions options) =>
        With(PlatformService.Store, platform => platform.Store = HasAnalytics(platform, nameof(StoreOptions)) ? new Store(platform, options) : null)
            .With(PlatformService.Purchases, CreatePurchases);

    public OrvalisPlatformBuilder WithLiveOps(LiveOpsOptions options) => With(() => _liveOpsOptions = options);

    public OrvalisPlatformBuilder WithAudience(AudienceOptions options) => With(PlatformService.Audience, platform => platform.Audiences = Audiences.Create(platform, options, _liveOpsOptions));

    /// <summary>Lets the platform keep remote settings, for games that do not take them from the older modules.</summary>
    internal OrvalisPlatformBuilder WithRemoteConfig() => With(() => _usesRemoteConfig = true);

    /// <summary>Lets players take part in tests that the remote settings offer.</summary>
    internal OrvalisPlatformBuilder WithABTest() => With(() => _usesTests = true);

    /// <summary>Builds the platform and begins to sign the player in, without waiting for it.</summary>
    /// <exception cref="InvalidOperationException">The host has a platform already; dispose of it first.</exception>
    public IOrvalisPlatform Build()
    {
        if (OrvalisPlatform.Shared(_host) != null)
            throw new InvalidOperationException("The Orvalis Platform SDK can only be initialized once. Aborting Orvalis Platform's initialization.");
        if (_playerAccountId != null && !UUIDValidator.IsValidUUID(_playerAccountId))
            throw new ArgumentException($"Orvalis Platform cannot be built with invalid account ID '{_playerAccountId}'. Player account ID should have UUID format.");
        var started = Stopwatch.GetTimestamp();
        var platform = OrvalisPlatform.Shared(_host) = CreateCore();
        try
        {
            Authenticate(platform);
            platform.Logger.LogInfo($"[Platform] Building Platform instance for project {_options.ProjectId} on {_options.Environment.ToLowercaseString()} environment");
            var enabled = PlatformServices.GetCoreServices().Concat(OptionalServices.Where(service => _switchedOn.GetValueOrDefault(service)?.Invoke(platform) == true)).ToList();
            EconomyStart.Begin(platform, _purchasesOptions);
            if (_usesRemoteConfig && platform.Analytics != null)
                platform.RemoteConfig = new RemoteConfig(_host, platform.Identification, platform.DeviceInfo);
            if (_usesTests && platform.RemoteConfig is { } config)
                platform.ABTest = ExperimentTracking.Join(_host, config.Document);
            platform.Telemetry.Metrics.CreateHistogram("orvalis.platform.sdk.build_time", "the build time of the Platform SDK in milliseconds", "ms")
                .Observe(Stopwatch.GetElapsedTime(started).TotalMilliseconds);
            platform.Logger.LogInfo("[Platform] Finished building Platform instance");
            if (platform.Analytics == null)
                platform.Logger.LogWarning("Analytics is null. Cannot send analytics event tracking enabled services");
            platform.Analytics?.SendEvent("PlatformSDKInitialized", new Dictionary<string, string>
            {
                ["enabled_services"] = string.Join(';', enabled),
                ["sdk_version"] = platform.Identification.PlatformVersion,
            });
            return platform;
        }
        catch
        {
            // Whoever tries again must not find half a platform.
            platform.Dispose();
            throw;
        }
    }

    /// <summary>Counts as a service of its own only together with the store.</summary>
    private object? CreatePurchases(OrvalisPlatform platform)
    {
        if (platform.Store != null && _purchasesOptions != null)
            platform.Logger.LogWarning("PurchasesOptions will be ignored because StoreOptions are set.");
        if (platform.Store != null || (_purchasesOptions != null && platform.Analytics != null))
            platform.Purchases = new PurchasesService(platform);
        return platform.Store == null ? null : platform.Purchases;
    }

    private static bool HasAnalytics(OrvalisPlatform platform, string options)
    {
        if (platform.Analytics == null)
            platform.Logger.LogWarning($"{options} was set but not all dependencies are initialized.");
        return platform.Analytics != null;
    }

    private OrvalisPlatformBuilder With(Action store)
    {
        store();
        return this;
    }

    /// <summary>Switches an optional service on.</summary>
    /// <param name="create">Makes the service, or answers null when one that it needs is missing.</param>
    private OrvalisPlatformBuilder With(PlatformService service, Func<OrvalisPlatform, object?> create) => With(() => _switchedOn[service] = platform => create(platform) != null);

    private OrvalisPlatform CreateCore()
    {
        if (_playerAccountId != null)
            _host.Log.Write(LogKind.Info, $"[Platform] Using custom player identifier: {_playerAccountId}");
        var clock = _host.Settings.Clock;
        var protection = new ProtectedText(_storagePath);
        var accountFile = new AccountFile(_storagePath, protection);
        var player = new PlatformPlayer(_host, _playerAccountId, _storagePath, protection, accountFile);
        var threading = new PlatformThreading(_host);
        var tracking = new TrackingTransparencyService(threading, _host.Phone);
        var identification = new PlatformIdentification(_host, _options, player, tracking, _storagePath, _analyticsOptions?.LegacyAndroidVeltoAppId);
        identification.Initialize();
        var events = new PlatformApplicationEvents(_host);
        var device = new PlatformDeviceInfo(_host.Phone, events);
        var logger = new PlatformLogger(_host, threading, identification, _loggerOptions);
        events.Logger = logger;
        var networking = new PlatformNetworking(_host, threading, _networkingOptions) { Logger = logger };
        networking.Headers.Introduce(identification, device);
        var telemetry = new PlatformTelemetry(_telemetryOptions, identification, device.System.Platform, events, networking, logger, clock, Random.Shared.NextDouble());
        networking.RequestDuration = telemetry.Metrics.CreateHistogram("orvalis.platform.sdk.networking.request_duration", "the duration of the networking requests in milliseconds", "ms");
        var cloudSave = new CloudSaveClient(networking, identification);
        var facebook = new Facebook(_host.Service<FacebookSdk>());
        return new OrvalisPlatform(_host, _options.Environment)
        {
            StoragePath = _storagePath,
            Threading = threading,
            ApplicationEvents = events,
            Account = new PlatformAccountManager(networking, identification, device, telemetry, logger, accountFile, LoginProviders.Create(_host, _storagePath, facebook, tracking, logger, identification, _accountManagerOptions)),
            DeviceInfo = device,
            Identification = identification,
            IdentificationInstrumentation = new IdentificationAlternateInstrumentation(telemetry, identification, new PlatformIdentificationAlternate()),
            Logger = logger,
            RemoteLogger = _loggerOptions.LogUploadIntervalInSeconds is { } interval ? new RemoteLogger(logger, identification, networking, events, clock, interval) : null,
            NetworkClient = networking,
            Telemetry = telemetry,
            PlayerConsent = CreateConsent(logger),
            TrackingTransparency = tracking,
            Facebook = facebook,
            CloudSave = cloudSave,
            PlayerProfileManager = new PlayerProfileManager(_host.Preferences, _storagePath, cloudSave, identification),
        };
    }

    private IPlayerConsent CreateConsent(PlatformLogger logger)
    {
        if (_analyticsOptions?.CustomAnalytics == null)
            return new PlatformPlayerConsent(_host.Phone, logger);
        logger.LogWarning("[PlayerConsent] Using custom IAnalytics instance, PlayerConsent will not be initialized.");
        return new DisabledPlayerConsent(logger);
    }

    private void Authenticate(OrvalisPlatform platform)
    {
        var account = platform.Account;
        account.OnPlayerAccountDataReceived += data => platform.NetworkClient.Headers.SetPlayer(data);
        account.OnPlayerAccountDataReceived += platform.Identification.UpdatePlayer;
        if (_options.ShouldSkipAuthentication || _accountManagerOptions.DisableAutomaticAuthentication)
            return;
        account.OnAuthenticated += () => _authenticationResultHandler.Raise(platform, new PlatformAuthenticationResult(platform.Identification.Player, null));
        account.OnFailedToAuthenticate += error => _authenticationResultHandler.Raise(platform, new PlatformAuthenticationResult(null, error));
        account.CreateOrAuthenticate();
    }
}
