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
        add => Own.Updated += value;
        remove => Own.Updated -= value;
    }

    /// <summary>Whether the module chooses the level already.</summary>
    public static bool Initialized => Own.Initialized;

    private static EngineHost Host => EngineHost.Current!;

    private static State Own => Host.Service<State>();

    private static QualityConfig Config => RemoteConfig.Get("QelQualitySettings", Own.Shipped);

    private static string LevelKey => Own.Shipped.CustomQualityLevelVersion is > 0 and var version ? $"QualitySettings.Level{version}" : "QualitySettings.Level";

    /// <summary>Chooses now, and again whenever the remote settings change.</summary>
    /// <param name="exception">Is asked before all settings.</param>
    public static void Initialize(ClassificationRule? exception = null)
    {
        Own.Exception = exception;
        Own.Initialized = true;
        if (RemoteConfig.Instance is not { } remote)
            return;
        RemoteConfig.Changed -= UpdateQuality;
        RemoteConfig.Changed += UpdateQuality;
        // Error isolation: worse pictures are better than no game.
        Host.Raise(UpdateQuality, remote);
    }

    public static void SetCustomQualityLevel(int level)
    {
        Host.Preferences.Set(LevelKey, level);
        UpdateQuality();
    }

    public static void ClearCustomQualityLevel()
    {
        Host.Preferences.Delete(LevelKey);
        UpdateQuality();
    }

    public static DeviceSpecs GetDeviceSpecs()
    {
        var (model, shipped) = (DeviceInfo.Model, Own.Shipped.DeviceTiers);
        // Drivers add their own versions to a card's name.
        return new DeviceSpecs(Config.DeviceTiers.GetValueOrDefault(model) ?? shipped.GetValueOrDefault(model, ""), model, Host.Display.GraphicsCard.Split(" (")[0]);
    }

    /// <summary>Chooses anew.</summary>
    public static void UpdateQuality()
    {
        var specs = GetDeviceSpecs();
        var level = Host.Preferences.Has(LevelKey) ? Host.Preferences.Get(LevelKey, 0) : new Func<int?>(() => Own.Exception?.Invoke(Config, specs)).Ask(null) ?? Config.Classify(specs);
        var former = Host.Display.Quality;
        Host.Display.Quality = level ?? former;
        Host.Log.Write(LogKind.Info, $"<QualitySettings> {specs}: quality level {Host.Display.Quality}");
        if (Host.Display.Quality != former)
            Own.Updated.Raise(former, Host.Display.Quality);
    }

    private sealed class State
    {
        public Action<int, int>? Updated { get; set; }

        public ClassificationRule? Exception { get; set; }

        public bool Initialized { get; set; }

        /// <summary>What the build says, which holds until the remote settings say something.</summary>
        public QualityConfig Shipped { get; } = ModuleData.Load<QualityConfig>("QualitySettingsData") ?? new QualityConfig();
    }
}
