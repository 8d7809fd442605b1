using Engine;
using Logging;

namespace Qel.Modules;

/// <summary>Chooses how finely a host's pictures are drawn: as the player wants it, or else as the device can.</summary>
public static class QualitySettings
{
    private const string LevelKey = "QualitySettings.Level";

    private static EngineHost Host => EngineHost.Current!;

    private static QualityConfig Config => RemoteConfig.Get<QualityConfig>("QelQualitySettings");

    /// <summary>Chooses now, and again whenever the remote settings change.</summary>
    public static void Initialize()
    {
        if (RemoteConfig.Instance is not { } remote)
            return;
        remote.Document.Changed -= UpdateQuality;
        remote.Document.Changed += UpdateQuality;
        UpdateQuality();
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

    public static DeviceSpecs GetDeviceSpecs() => new(Config.DeviceTiers.GetValueOrDefault(DeviceInfo.Model, ""), DeviceInfo.Model, Host.Display.GraphicsCard);

    private static void UpdateQuality()
    {
        var specs = GetDeviceSpecs();
        var level = Host.Preferences.Has(LevelKey) ? Host.Preferences.Get(LevelKey, 0) : Config.Classify(specs);
        Host.Display.Quality = level ?? Host.Display.Quality;
        Host.Log.Write(LogKind.Info, $"<QualitySettings> {specs}: quality level {Host.Display.Quality}");
    }
}
