using Engine;
using Engine.Loop;
using Logging;

namespace Qel.Modules;

/// <summary>Chooses the level of graphics quality: as the player wants it, or else as the device can.</summary>
public static class QualitySettings
{
    /// <summary>Raised with the level before and the new one.</summary>
    public static event Action<int, int>? QualityLevelUpdated
    {
        add => HostState.Updated += value;
        remove => HostState.Updated -= value;
    }

    /// <summary>Whether the module chooses the level already.</summary>
    public static bool Initialized => HostState.Initialized;

    private static EngineHost Host => EngineHost.Current!;

    private static State HostState => Host.Service<State>();

    /// <summary>The mappings that hold now: the remote ones, or else those of the build.</summary>
    public static QualityConfig QualityConfig => RemoteConfig.Get("QelQualitySettings", HostState.Shipped);

    /// <summary>Chooses now, and again whenever the remote settings change.</summary>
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
        // Error isolation: worse pictures are better than no game.
        Host.Raise(UpdateQuality, remote);
    }

    /// <summary>The name under which the machine remembers the level that the player has chosen.</summary>
    public static string GetCustomQualityLevelKey() => HostState.Shipped.CustomQualityLevelVersion is > 0 and var version ? $"QualitySettings.Level{version}" : "QualitySettings.Level";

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
        // Drivers add their own versions to a card's name.
        return new DeviceSpecs(QualityConfig.DeviceTiers.GetValueOrDefault(model) ?? shipped.GetValueOrDefault(model, ""), model, Host.Display.GraphicsCard.Split(" (")[0]);
    }

    /// <summary>Chooses anew.</summary>
    public static void UpdateQuality()
    {
        var specs = GetDeviceSpecs();
        var key = GetCustomQualityLevelKey();
        var level = Host.Preferences.Has(key) ? Host.Preferences.Get(key, 0) : new Func<int?>(() => HostState.Strategy.Classify(QualityConfig, specs, out var known) ? known : null).Ask(null);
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

        /// <summary>What the build says, which holds until the remote settings say something.</summary>
        public QualityConfig Shipped { get; } = ModuleData.Load<QualityConfig>("QualitySettingsData") ?? new QualityConfig();
    }
}
