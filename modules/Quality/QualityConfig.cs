namespace Qel.Modules;

/// <summary>The configuration of graphics quality, which assigns levels to devices.</summary>
public sealed class QualityConfig
{
    /// <summary>The performance tier of each device model.</summary>
    public IReadOnlyDictionary<string, string> DeviceTiers { get; init; } = new Dictionary<string, string>();

    public QualityIdMap[] DeviceTierMapping { get; init; } = [];

    public QualityIdMap[] DeviceModelMapping { get; init; } = [];

    public QualityIdMap[] GraphicCardNameMapping { get; init; } = [];

    /// <summary>
    /// Increase this in the build's own settings when the levels change their meaning. The levels that players chose before are then ignored.
    /// </summary>
    public int CustomQualityLevelVersion { get; init; }

    public sealed record QualityIdMap(string Id, int Quality);
}

/// <summary>The data that determines a device's graphics quality.</summary>
public sealed record DeviceSpecs(string Tier, string Model, string GraphicCardName)
{
    /// <summary>Whether the device's model is known.</summary>
    public bool Valid => Model.Length > 0;
}
