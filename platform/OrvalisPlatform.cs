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

/// <summary>The platform of a host. Its services know the core by the properties here, and each other by <see cref="Find"/>.</summary>
internal sealed class OrvalisPlatform(EngineHost host, PlatformEnvironment environment, ServiceContainer services) : IOrvalisPlatform, IPlatformExperimental
{
    public EngineHost Host => host;

    public PlatformEnvironment Environment => environment;

    /// <summary>Where the services keep their files.</summary>
    public required string StoragePath { get; init; }

    public required PlatformThreading Threading { get; init; }

    public required PlatformAccountManager Account { get; init; }

    public required PlatformDeviceInfo DeviceInfo { get; init; }

    public required PlatformIdentification Identification { get; init; }

    public required PlatformLogger Logger { get; init; }

    public required PlatformNetworking NetworkClient { get; init; }

    public required PlatformTelemetry Telemetry { get; init; }

    /// <summary>Who the game is to those who run it; null when it did not say.</summary>
    public LiveOpsOptions? LiveOps { get; init; }

    /// <summary>Whether the game has let go of this platform, and wants to hear no more of it.</summary>
    public bool IsDisposed { get; private set; }

    public Analytics.IAnalytics? Analytics => Find<Analytics.IAnalytics>();

    IPlatformExperimental IOrvalisPlatform.Experimental => this;

    IPlatformCloudSave IPlatformExperimental.CloudSave => Find<IPlatformCloudSave>()!;

    IPlayerProfileManager IPlatformExperimental.PlayerProfileManager => Find<IPlayerProfileManager>()!;

    ISingular? IPlatformExperimental.Singular => Find<ISingular>();

    public T? Find<T>() where T : class => services.Find<T>();

    /// <summary>Makes something a part of the platform, which then also ends it.</summary>
    public T Add<T>(T service) where T : class => services.Add(service);

    /// <summary>Tells the game how the start of a service ended, unless it has let go of the platform meanwhile.</summary>
    public void ReportInitialized<TService, TError>(Action<TService?, TError?>? initialized, TService? service, TError? error)
    {
        if (!IsDisposed)
            initialized.Raise(service, error);
    }

    /// <summary>Ends everything that goes on by itself, so that the host can build another platform.</summary>
    public void Dispose()
    {
        IsDisposed = true;
        if (Shared(host) == this)
            Shared(host) = null;
        // Disposed of first: the last events must not wait for anything else to end.
        services.DisposeOf<Analytics.IAnalytics>();
        services.DisposeOf<NotificationCenter>();
        services.DisposeOf<MetagameConnection>();
        services.DisposeOf<DeepLinkService>();
        services.Dispose();
    }

    /// <summary>The platform of a host that has one.</summary>
    internal static ref OrvalisPlatform? Shared(EngineHost host) => ref host.Service<Registration>().Platform;

    private sealed class Registration
    {
        public OrvalisPlatform? Platform;
    }
}
