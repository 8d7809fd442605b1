namespace Qel.Modules;

/// <summary>Chooses the level of graphics quality for a device.</summary>
public interface IClassificationStrategy
{
    /// <summary>Returns false if there is no level for the device.</summary>
    bool Classify(QualityConfig config, DeviceSpecs specs, out int level);
}

/// <summary>Returns the level for a device, or null if the rule does not apply to it.</summary>
public delegate int? ClassificationRule(QualityConfig config, DeviceSpecs specs);

/// <summary>Applies rules in turn until one returns a level. By default, the model of the device takes precedence over its graphics card.</summary>
public sealed class DefaultClassificationStrategy : IClassificationStrategy
{
    private List<ClassificationRule> _rules =
    [
        static (config, specs) => Find(config.DeviceModelMapping, specs.Model),
        static (config, specs) => Find(config.GraphicCardNameMapping, specs.GraphicCardName),
        static (config, specs) => Find(config.DeviceTierMapping, specs.Tier),
    ];

    /// <summary>Replaces all existing rules.</summary>
    public DefaultClassificationStrategy WithRules(IEnumerable<ClassificationRule> rules)
    {
        _rules = [.. rules];
        return this;
    }

    /// <summary>Adds a rule that takes precedence over all others.</summary>
    public DefaultClassificationStrategy WithException(ClassificationRule rule)
    {
        _rules.Insert(0, rule);
        return this;
    }

    public bool Classify(QualityConfig config, DeviceSpecs specs, out int level)
    {
        var result = _rules.Select(rule => rule(config, specs)).FirstOrDefault(static found => found != null);
        level = result ?? 0;
        return result != null;
    }

    private static int? Find(QualityConfig.QualityIdMap[] mapping, string id) => id.Length == 0 ? null : Array.Find(mapping, entry => entry.Id == id)?.Quality;
}
