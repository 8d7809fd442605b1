/*
 * Collects the game's choices through chained With methods and turns them into a running platform
 * in Build. Core settings are kept in fields, optional services in a dictionary keyed by
 * PlatformService. Build creates the core, registers it as the host's platform, begins the sign-in
 * and then starts the optional services in the order of OptionalServices.All, whatever the order
 * of the With calls. If a step fails, the registration is cleared and the services added so far
 * are disposed of before the exception reaches the game.
 */
using System.Diagnostics;
using Engine;
using Engine.Loop;
using Logging;
using Orvalis.Platform.Account;
using Orvalis.Platform.Account.Providers;
using Orvalis.Platform.ApplicationEvents;
using Orvalis.Platform.Clans;
using Orvalis.Platform.CloudSave;
using Orvalis.Platform.Economy;
using Orvalis.Platform.Logging;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Persistence;
using Orvalis.Platform.Telemetry;
using Orvalis.Platform.Threading;
using Orvalis.Platform.UserAcquisition;
using Orvalis.Platform.Utilities;
using Qel.Modules.Device;

namespace Orvalis.Platform;

/// <summary>Builds the platform with its core services and those that the game enables. Requires an <see cref="EngineHost.Current"/>.</summary>
public sealed class OrvalisPlatformBuilder
{
    /// <summary>
    /// Captured when the builder is created, so Build uses this host even if another one is current
    /// by then.
    /// </summary>
    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("There is no current host. Enter one before you build a platform.");
    /// <summary>
    /// The presence of a key enables the service. A null value means that there are no options, not
    /// that the service is off.
    /// </summary>
    private readonly Dictionary<PlatformService, object?> _enabledServices = [];
    private readonly OrvalisPlatformOptions _options;
    private PlatformAccountManagerOptions _accountManagerOptions = new();
    private PlatformLoggerOptions _loggerOptions;
    private PlatformNetworkingOptions? _networkingOptions;
    private TelemetryOptions _telemetryOptions = new();
    /// <summary>
    /// Kept here as well as in the dictionary because the core needs it before analytics starts:
    /// identification takes the legacy app ID from it, and the choice of the consent service
    /// depends on CustomAnalytics.
    /// </summary>
    private AnalyticsOptions? _analyticsOptions;
    private LiveOpsOptions? _liveOpsOptions;
    private Action<IOrvalisPlatform, PlatformAuthenticationResult>? _authenticationResultHandler;
    private string _storagePath;
    private string? _playerAccountId;
    private bool _usesRemoteConfig;
    /// <summary>
    /// Stays null until WithABTest is called, which is how Build tells that no tests were
    /// requested.
    /// </summary>
    private ABTestOptions? _testOptions;

    public OrvalisPlatformBuilder(OrvalisPlatformOptions platformOptions)
    {
        const string aborting = "The Orvalis Platform API will explicitly state when a field or parameter is nullable. Aborting Orvalis Platform's initialization.";
        if (platformOptions == null)
            throw new ArgumentException($"Orvalis Platform cannot be built if 'OrvalisPlatformOptions' is null. {aborting}");
        if (platformOptions.ProjectId == null)
            throw new ArgumentException($"Orvalis Platform cannot be built if one or more of 'OrvalisPlatformOptions' fields are null. {aborting}");
        // Rejects numbers cast to the enum, such as 6, when the defined values run from 0 to 5.
        // Such a value would otherwise get a folder named 6-Data and the service name "unknown".
        if (!Enum.IsDefined(platformOptions.Environment))
            throw new ArgumentException("Invalid 'PlatformEnvironment'. Aborting Orvalis Platform's initialization.");
        _options = platformOptions;
        _loggerOptions = PlatformLoggerOptions.DefaultOptions(platformOptions.Environment);
        // Uses the member's own name instead of ToLowercaseString, so environments that share a
        // service name still have separate files. Sandbox and Development are both "development"
        // to the services, but store their data in Sandbox-Data and Development-Data.
        _storagePath = Path.Combine(_host.DataFolder, $"{platformOptions.Environment}-Data");
    }

    /// <summary>
    /// Null restores the defaults, so the field can be read without a check.
    /// </summary>
    public OrvalisPlatformBuilder WithAccountManagerOptions(PlatformAccountManagerOptions? options) => With(() => _accountManagerOptions = options ?? new());

    /// <summary>
    /// Replaces the defaults that the constructor chose for the environment as a whole. Nothing is
    /// merged.
    /// </summary>
    public OrvalisPlatformBuilder WithLoggerOptions(PlatformLoggerOptions options) => With(() => _loggerOptions = options);

    public OrvalisPlatformBuilder WithNetworkingOptions(PlatformNetworkingOptions? options) => With(() => _networkingOptions = options);

    /// <summary>Uses a player with the given account ID instead of the stored one.</summary>
    public OrvalisPlatformBuilder WithPlayer(string accountId) => With(() => _playerAccountId = accountId);

    [Obsolete("Name and privateId parameters are now ignored. Use method WithPlayer(string accountId) instead.")]
    public OrvalisPlatformBuilder WithPlayer(string privateID, string publicID, string name) => WithPlayer(publicID);

    /// <summary>
    /// The path is used as given, without a folder for the environment. Builds for different
    /// environments that pass the same path share their files.
    /// </summary>
    public OrvalisPlatformBuilder WithCustomStoragePath(string storagePath) => With(() => _storagePath = storagePath);

    public OrvalisPlatformBuilder WithTelemetry(TelemetryOptions? options) => With(() => _telemetryOptions = options ?? new());

    /// <summary>Adds a handler for the result of each attempt to sign in. It is never called if automatic authentication is disabled.</summary>
    public OrvalisPlatformBuilder WithAuthenticationResultHandler(Action<IOrvalisPlatform, PlatformAuthenticationResult> handler) =>
        With(() => _authenticationResultHandler += handler);

    /// <param name="veltoAppId">The game's ID in the event service.</param>
    public OrvalisPlatformBuilder WithAnalytics(string veltoAppId, AnalyticsOptions? options = null) =>
        With(PlatformService.Analytics, _analyticsOptions = (options ?? new AnalyticsOptions()) with { VeltoAppId = veltoAppId });

    /// <summary>
    /// The with expression copies the options before it sets the token, so the caller's object
    /// stays unchanged and the argument wins over a token already in the options.
    /// </summary>
    public OrvalisPlatformBuilder WithAdjust(string adjustToken, AdjustOptions? options = null) =>
        With(PlatformService.Adjust, (options ?? new AdjustOptions()) with { Token = adjustToken });

    public OrvalisPlatformBuilder WithSingular() => With(PlatformService.Singular);

    public OrvalisPlatformBuilder WithConfiguration(ConfigurationOptions options) => With(PlatformService.Configuration, options);

    public OrvalisPlatformBuilder WithUserReport() => With(PlatformService.UserReport);

    public OrvalisPlatformBuilder WithLeaderboards() => With(PlatformService.Leaderboards);

    /// <summary>Enables notifications, which also require analytics.</summary>
    public OrvalisPlatformBuilder WithNotificationCenter(NotificationCenterOptions options) => With(PlatformService.Notifications, options);

    /// <param name="config">By default, the configuration in the game's resources.</param>
    public OrvalisPlatformBuilder WithDeepLink(DeepLinkConfig? config = null) => With(PlatformService.DeepLink, config ?? DeepLinkConfig.Load(_host.Resources));

    /// <summary>Enables the friends service. It also requires deep links, which carry the invitations.</summary>
    public OrvalisPlatformBuilder WithFriends(FriendsOptions options) => With(PlatformService.Friends, options);

    /// <param name="stack">The server group that the game uses. Sent in the handshake.</param>
    public OrvalisPlatformBuilder WithMetagameConnection(string host, int port, string stack, MetagameConnectionOptions? options = null)
    {
        // Unlike the analytics and Adjust options, these are not copied: host, port and stack are
        // written into the caller's object and replace the values it had.
        options ??= new MetagameConnectionOptions();
        (options.Host, options.Port, options.HandshakeParameters["stack"]) = (host, port, stack);
        return With(PlatformService.MetagameConnection, options);
    }

    public OrvalisPlatformBuilder WithClans(ClansOptions options) => With(PlatformService.Clans, options);

    public OrvalisPlatformBuilder WithWallet(WalletOptions options) => With(PlatformService.Wallet, options);

    /// <summary>Enables purchases with real money, for games that do not use the store.</summary>
    public OrvalisPlatformBuilder WithPurchases(PurchasesOptions options) => With(PlatformService.Purchases, options);

    /// <summary>Enables the store, including purchases with real money.</summary>
    public OrvalisPlatformBuilder WithStore(StoreOptions options)
    {
        // The store needs the purchases service, so it is enabled too. TryAdd keeps options from
        // an earlier WithPurchases, and a later WithPurchases replaces the null, so the two calls
        // can come in either order.
        _enabledServices.TryAdd(PlatformService.Purchases, null);
        return With(PlatformService.Store, options);
    }

    /// <summary>
    /// Enables no service by itself. The credentials are only passed on to the platform's LiveOps
    /// property.
    /// </summary>
    public OrvalisPlatformBuilder WithLiveOps(LiveOpsOptions options) => With(() => _liveOpsOptions = options);

    public OrvalisPlatformBuilder WithAudience(AudienceOptions options) => With(PlatformService.Audience, options);

    /// <summary>Enables remote settings, for games that do not get them from the modules. Also requires analytics.</summary>
    internal OrvalisPlatformBuilder WithRemoteConfig() => With(() => _usesRemoteConfig = true);

    /// <summary>Lets players join the A/B tests in the remote settings. Also requires <see cref="WithRemoteConfig"/>.</summary>
    internal OrvalisPlatformBuilder WithABTest(ABTestOptions? options = null) => With(() => _testOptions = options ?? new ABTestOptions());

    /// <summary>
    /// Builds the platform. Also starts signing the player in unless automatic authentication is disabled, but does not wait
    /// for the result.
    /// </summary>
    /// <exception cref="InvalidOperationException">The host already has a platform. Dispose of that first.</exception>
    public IOrvalisPlatform Build()
    {
        // Must stay outside the try block, because the cleanup there would clear the registration
        // of the platform that already exists.
        if (OrvalisPlatform.Shared(_host) != null)
            throw new InvalidOperationException("The Orvalis Platform SDK can only be initialized once. Aborting Orvalis Platform's initialization.");
        // Null means that WithPlayer was not called and passes. An empty string counts as an ID
        // and is rejected. The check happens here and not in WithPlayer, so a wrong ID surfaces
        // only when the game builds.
        if (_playerAccountId != null && !UUIDValidator.IsValidUUID(_playerAccountId))
            throw new ArgumentException($"Orvalis Platform cannot be built with invalid account ID '{_playerAccountId}'. Player account ID should have UUID format.");
        var startTimestamp = Stopwatch.GetTimestamp();
        // Created before the try block so that the cleanup can reach it even if CreateCore throws
        // before there is a platform.
        var services = new ServiceContainer(_host);
        try
        {
            // The registration is set only once the core is complete, but before the optional
            // services start, so their code can already find the host's platform.
            var platform = OrvalisPlatform.Shared(_host) = CreateCore(services);
            Authenticate(platform);
            platform.Logger.LogInfo($"[Platform] Building Platform instance for project {_options.ProjectId} on {_options.Environment.ToLowercaseString()} environment");
            // The optional services start within this statement. The list names those that
            // actually started: if Friends is enabled without deep links, it does not appear.
            var enabled = PlatformServices.GetCoreServices().Concat(StartOptionalServices(platform)).ToList();
            // Comes after the loop over the optional services, when the wallet, store and
            // purchases have been created if they could be.
            EconomyStartUp.Start(platform);
            if (_usesRemoteConfig && platform.Analytics != null)
                platform.Add(new RemoteConfig(_host, platform.Identification, platform.DeviceInfo));
            // Find returns null if no remote settings were added, for example because analytics
            // did not start. The tests are then skipped without a message.
            if (_testOptions is { } tests && platform.Find<RemoteConfig>() is { } config)
                platform.Add(ExperimentTracking.Join(_host, config.Document, tests));
            // Covers the time from the end of the checks through the start of the core, the
            // optional services and the economy. The sign-in may still be running, so its result
            // is not part of the figure.
            platform.Telemetry.Metrics.CreateHistogram(PlatformConstants.DefaultMetricBuildTime, "the build time of the Platform SDK in milliseconds", "ms")
                .Observe(Stopwatch.GetElapsedTime(startTimestamp).TotalMilliseconds);
            platform.Logger.LogInfo("[Platform] Finished building Platform instance");
            if (platform.Analytics == null)
                platform.Logger.LogWarning("Analytics is null. Cannot send analytics event tracking enabled services");
            // The names are joined by semicolons, the core services first and then the optional
            // ones in starting order, as in AccountManager;CloudSave;DeviceInfo.
            platform.Analytics.Report("PlatformSDKInitialized", new Dictionary<string, string>
            {
                ["enabled_services"] = string.Join(';', enabled.Select(static service => service.ToCanonicalString())),
                ["sdk_version"] = platform.Identification.PlatformVersion,
            });
            return platform;
        }
        catch
        {
            // Cleans up so that the next attempt does not find a half-built platform.
            OrvalisPlatform.Shared(_host) = null;
            services.Dispose();
            throw;
        }
    }

    /// <summary>Starts the optional services that the game has enabled. Returns those that were started.</summary>
    private List<PlatformService> StartOptionalServices(OrvalisPlatform platform)
    {
        var started = new List<PlatformService>();
        foreach (var service in OptionalServices.All)
        {
            // The factory runs only for enabled services. A null from it means that a requirement
            // is not met, and the service is passed over without ending the build. An exception is
            // not caught here and makes the whole build fail.
            if (!_enabledServices.TryGetValue(service.Name, out var options) || service.Create(platform, options) is not { } instance)
                continue;
            // Must happen inside the loop, since the factories of later entries look up this
            // service through the platform.
            platform.Add(instance);
            started.Add(service.Name);
        }
        return started;
    }

    /// <summary>
    /// Runs the change at once, not in Build, and returns the builder so that calls can be chained.
    /// </summary>
    private OrvalisPlatformBuilder With(Action set)
    {
        set();
        return this;
    }

    /// <summary>
    /// Assigns through the indexer, so enabling a service twice keeps the last options, where Add
    /// would throw.
    /// </summary>
    private OrvalisPlatformBuilder With(PlatformService service, object? options = null) => With(() => _enabledServices[service] = options);

    /// <summary>
    /// Creates the core in the order of its dependencies, since most constructors take objects made
    /// above them. Each service is added to the container as soon as it exists, so that Build can
    /// dispose of it if a later one fails.
    /// </summary>
    private OrvalisPlatform CreateCore(ServiceContainer services)
    {
        if (_playerAccountId != null)
            _host.Log.Write(LogKind.Info, $"[Platform] Using custom player identifier: {_playerAccountId}");
        var protection = new ProtectedText(_storagePath);
        // The player and the account manager share this one object, so both work with the same
        // stored account.
        var accountFile = new AccountFile(_storagePath, protection);
        var player = new PlatformPlayer(_host, _playerAccountId, _storagePath, protection, accountFile);
        var threading = new PlatformThreading(_host);
        var tracking = services.Add(new TrackingTransparencyService(threading, _host.Phone));
        var identification = services.Add(new PlatformIdentification(
            _host,
            _options,
            player,
            tracking,
            _storagePath,
            _analyticsOptions?.LegacyAndroidVeltoAppId));
        // Comes before the logger, networking and telemetry receive the identification, so that
        // they are built on one that is already initialized.
        identification.Initialize();
        var events = services.Add(new PlatformApplicationEvents(_host));
        var device = services.Add(new PlatformDeviceInfo(_host.Phone, events));
        var logger = services.Add(new PlatformLogger(_host, threading, identification, _loggerOptions));
        // The events are created before the logger, so they get it through a property instead of
        // the constructor.
        events.Logger = logger;
        var networking = services.Add(new PlatformNetworking(_host, threading, _networkingOptions) { Logger = logger });
        networking.Headers.SetIdentification(identification, device);
        var telemetry = services.Add(new PlatformTelemetry(
            _telemetryOptions,
            identification,
            device.System.Platform,
            events,
            networking,
            logger,
            _host.Settings.Clock,
            Random.Shared.NextDouble()));
        // Telemetry takes the networking in its constructor, so the networking cannot take a
        // telemetry histogram in its own. Setting it afterwards resolves the cycle.
        networking.RequestDuration = telemetry.Metrics.CreateHistogram(PlatformConstants.DefaultMetricRequestDuration, "the duration of the networking requests in milliseconds", "ms");
        // Without an interval there is no remote logger. Zero is not null, so it would still
        // create one.
        if (_loggerOptions.LogUploadIntervalInSeconds is { } interval)
            services.Add(new RemoteLogger(logger, identification, networking, events, _host.Settings.Clock, interval));
        services.Add(new IdentificationAlternateInstrumentation(telemetry, identification, new PlatformIdentificationAlternate()));
        services.Add(CreateConsent(logger));
        var facebook = services.Add(new Facebook(_host.Service<FacebookSdk>()));
        var cloudSave = services.Add(new CloudSaveClient(networking, identification));
        services.Add(new PlayerProfileManager(_host.Preferences, _storagePath, cloudSave, identification));
        // Needs Facebook, tracking and identification from above, and is in turn needed by the
        // account manager below, which is therefore the last service to be created.
        var logins = LoginProviders.Create(_host, _storagePath, facebook, tracking, logger, identification, _accountManagerOptions);
        return new OrvalisPlatform(_host, _options.Environment, services)
        {
            StoragePath = _storagePath,
            Threading = threading,
            Account = services.Add(new PlatformAccountManager(networking, identification, device, telemetry, logger, accountFile, logins)),
            DeviceInfo = device,
            Identification = identification,
            Logger = logger,
            NetworkClient = networking,
            Telemetry = telemetry,
            LiveOps = _liveOpsOptions,
        };
    }

    /// <summary>
    /// Both branches return a service, because the platform's PlayerConsent property is declared as
    /// not null and relies on finding one.
    /// </summary>
    private IPlayerConsent CreateConsent(PlatformLogger logger)
    {
        // Also true if the game has not enabled analytics, as the options are then null.
        if (_analyticsOptions?.CustomAnalytics == null)
            return new PlatformPlayerConsent(_host.Phone, logger);
        logger.LogWarning("[PlayerConsent] Using custom IAnalytics instance, PlayerConsent will not be initialized.");
        return new DisabledPlayerConsent(logger);
    }

    private void Authenticate(OrvalisPlatform platform)
    {
        var account = platform.Account;
        // These two subscriptions come before the early return, so that account data still reaches
        // the request headers and the identification when the sign-in is not started here.
        account.OnPlayerAccountDataReceived += data => platform.NetworkClient.Headers.SetPlayer(data);
        account.OnPlayerAccountDataReceived += platform.Identification.UpdatePlayer;
        // Either setting is enough to stop here. The result handlers are then not connected, and
        // no sign-in begins.
        if (_options.ShouldSkipAuthentication || _accountManagerOptions.DisableAutomaticAuthentication)
            return;
        // A success carries the player and no error, a failure the reverse. Both lambdas read the
        // handler field when the event fires, so they see handlers added to the builder after this
        // point.
        account.OnAuthenticated += () => _authenticationResultHandler.Raise(platform, new PlatformAuthenticationResult(platform.Identification.Player, null));
        account.OnFailedToAuthenticate += error => _authenticationResultHandler.Raise(platform, new PlatformAuthenticationResult(null, error));
        // Must follow the subscriptions, or a result that arrives during the call would be missed.
        account.CreateOrAuthenticate();
    }
}
