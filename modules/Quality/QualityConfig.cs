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

    /// <summary>The level for a device, or null when nothing is known of it. Its model says most, then its graphics card.</summary>
    public int? Classify(DeviceSpecs specs) =>
        Find(DeviceModelMapping, specs.Model) ?? Find(GraphicCardNameMapping, specs.GraphicCardName) ?? Find(DeviceTierMapping, specs.Tier);

    private static int? Find(QualityIdMap[] mapping, string id) => id.Length == 0 ? null : Array.Find(mapping, entry => entry.Id == id)?.Quality;

    public sealed record QualityIdMap(string Id, int Quality);
}

/// <summary>Knows the level for some devices, and answers null for all others.</summary>
public delegate int? ClassificationRule(QualityConfig config, DeviceSpecs specs);

/// <summary>What says how well a device can draw.</summary>
public sealed record DeviceSpecs(string Tier, string Model, string GraphicCardName);
