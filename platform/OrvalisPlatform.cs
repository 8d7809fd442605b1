using Engine;
using Engine.Loop;
using Orvalis.Platform.Account;
using Orvalis.Platform.DeepLinks;
using Orvalis.Platform.Logging;
using Orvalis.Platform.Metagame;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Notifications;
using Orvalis.Platform.Telemetry;
using Orvalis.Platform.Threading;

namespace Orvalis.Platform;

/// <summary>The platform of one host.</summary>
internal sealed class OrvalisPlatform(EngineHost host, PlatformEnvironment environment, ServiceContainer services) : IOrvalisPlatform, IPlatformExperimental
{
    public EngineHost Host => host;

    public PlatformEnvironment Environment => environment;

    /// <summary>
    /// The folder for most of the services' files. The cached configuration and scheduled notifications are in the host's data folder.
    /// </summary>
    public required string StoragePath { get; init; }

    public required PlatformThreading Threading { get; init; }

    public required PlatformAccountManager Account { get; init; }

    public required PlatformDeviceInfo DeviceInfo { get; init; }

    public required PlatformIdentification Identification { get; init; }

    public required PlatformLogger Logger { get; init; }

    public required PlatformNetworking NetworkClient { get; init; }

    public required PlatformTelemetry Telemetry { get; init; }

    /// <summary>The game's credentials for live operations, or null if it has not specified any.</summary>
    public LiveOpsOptions? LiveOps { get; init; }

    /// <summary>Whether the game has disposed of this platform and no longer expects callbacks.</summary>
    public bool IsDisposed { get; private set; }

    public Analytics.IAnalytics? Analytics => Find<Analytics.IAnalytics>();

    IPlatformExperimental IOrvalisPlatform.Experimental => this;

    IPlatformCloudSave IPlatformExperimental.CloudSave => Find<IPlatformCloudSave>()!;

    IPlayerProfileManager IPlatformExperimental.PlayerProfileManager => Find<IPlayerProfileManager>()!;

    ISingular? IPlatformExperimental.Singular => Find<ISingular>();

    public T? Find<T>() where T : class => services.Find<T>();

    /// <summary>Adds a service, which is disposed of together with the platform.</summary>
    public T Add<T>(T service) where T : class => services.Add(service);

    /// <summary>
    /// Calls the game back when a service has started or failed to start. Does nothing once the platform has been disposed of.
    /// </summary>
    public void ReportInitialized<TService, TError>(Action<TService?, TError?>? initialized, TService? service, TError? error)
    {
        if (!IsDisposed)
            initialized.Raise(service, error);
    }

    /// <summary>Disposes of all services so that the host can build another platform.</summary>
    public void Dispose()
    {
        IsDisposed = true;
        if (Shared(host) == this)
            Shared(host) = null;
        // Analytics comes first to upload the last events. Notifications, messages and links must not arrive while other services
        // shut down.
        services.DisposeOf<Analytics.IAnalytics>();
        services.DisposeOf<NotificationCenter>();
        services.DisposeOf<MetagameConnection>();
        services.DisposeOf<DeepLinkService>();
        services.Dispose();
    }

    /// <summary>The host's platform, or null if it has none.</summary>
    internal static ref OrvalisPlatform? Shared(EngineHost host) => ref host.Service<Registration>().Platform;

    private sealed class Registration
    {
        public OrvalisPlatform? Platform;
    }
}
