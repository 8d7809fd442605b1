using Engine;
using Engine.Loop;
using Logging;

namespace Qel.Modules;

/// <summary>Chooses the level of graphics quality: the level that the player has set, or otherwise one that suits the device.</summary>
public static class QualitySettings
{
    /// <summary>Raised with the previous and the new level.</summary>
    public static event Action<int, int>? QualityLevelUpdated
    {
        add => HostState.Updated += value;
        remove => HostState.Updated -= value;
    }

    /// <summary>Whether <see cref="Initialize()"/> has been called.</summary>
    public static bool Initialized => HostState.Initialized;

    private static EngineHost Host => EngineHost.Current!;

    private static State HostState => Host.Service<State>();

    /// <summary>The current configuration: the remote one, or the build's own if there is none.</summary>
    public static QualityConfig QualityConfig => RemoteConfig.Get("QelQualitySettings", HostState.Shipped);

    /// <summary>Chooses the level now, and again whenever the remote configuration changes.</summary>
    public static void Initialize() => Initialize(new DefaultClassificationStrategy());

    /// <inheritdoc cref="Initialize()"/>
    public static void Initialize(IClassificationStrategy strategy)
    {
        HostState.Strategy = strategy;
        HostState.Initialized = true;
        if (RemoteConfig.Instance is not { } remote)
            return;
        RemoteConfig.Changed -= UpdateQuality;
        RemoteConfig.Changed += UpdateQuality;
        // If this fails, the game still starts, only with the wrong graphics quality.
        Host.Raise(UpdateQuality, remote);
    }

    /// <summary>Returns the preferences key for the level that the player has set.</summary>
    public static string GetCustomQualityLevelKey() =>
        HostState.Shipped.CustomQualityLevelVersion is > 0 and var version
            ? $"QualitySettings.Level{version}"
            : "QualitySettings.Level";

    public static void SetCustomQualityLevel(int level)
    {
        Host.Preferences.Set(GetCustomQualityLevelKey(), level);
        UpdateQuality();
    }

    public static void ClearCustomQualityLevel()
    {
        Host.Preferences.Delete(GetCustomQualityLevelKey());
        UpdateQuality();
    }

    public static DeviceSpecs GetDeviceSpecs()
    {
        var (model, shipped) = (DeviceInfo.Model, HostState.Shipped.DeviceTiers);
        // Some drivers append details to the name of the card, in brackets. These are left out.
        return new DeviceSpecs(
            QualityConfig.DeviceTiers.GetValueOrDefault(model) ?? shipped.GetValueOrDefault(model, ""),
            model,
            Host.Display.GraphicsCard.Split(" (")[0]);
    }

    public static void UpdateQuality()
    {
        var specs = GetDeviceSpecs();
        var key = GetCustomQualityLevelKey();
        var level = Host.Preferences.Has(key)
            ? Host.Preferences.Get(key, 0)
            : new Func<int?>(() => HostState.Strategy.Classify(QualityConfig, specs, out var known) ? known : null).Ask(null);
        var previous = Host.Display.Quality;
        Host.Display.Quality = level ?? previous;
        Host.Log.Write(LogKind.Info, $"<QualitySettings> {specs}: quality level {Host.Display.Quality}");
        if (Host.Display.Quality != previous)
            HostState.Updated.Raise(previous, Host.Display.Quality);
    }

    private sealed class State
    {
        public Action<int, int>? Updated { get; set; }

        public IClassificationStrategy Strategy { get; set; } = new DefaultClassificationStrategy();

        public bool Initialized { get; set; }

        /// <summary>The build's own configuration.</summary>
        public QualityConfig Shipped { get; } = ModuleData.Load<QualityConfig>("QualitySettingsData") ?? new QualityConfig();
    }
}
