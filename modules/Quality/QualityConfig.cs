namespace Qel.Modules;

/// <summary>Remote configuration of graphics quality: which machines show the game at which level.</summary>
public sealed class QualityConfig
{
    /// <summary>How strong the devices of a model are.</summary>
    public IReadOnlyDictionary<string, string> DeviceTiers { get; init; } = new Dictionary<string, string>();

    public QualityIdMap[] DeviceTierMapping { get; init; } = [];

    public QualityIdMap[] DeviceModelMapping { get; init; } = [];

    public QualityIdMap[] GraphicCardNameMapping { get; init; } = [];

    /// <summary>Count it up, in the build's own settings, when levels change their meaning: what players chose before is then ignored.</summary>
    public int CustomQualityLevelVersion { get; init; }

    public sealed record QualityIdMap(string Id, int Quality);
}

/// <summary>What says how well a device can draw.</summary>
public sealed record DeviceSpecs(string Tier, string Model, string GraphicCardName)
{
    /// <summary>Whether the device has told what it is.</summary>
    public bool Valid => Model.Length > 0;
}
