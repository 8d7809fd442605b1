/*
 * Creates metric instruments, keeps one for each name and gathers their data. The create methods
 * build an instrument with a normalised name and the combined tags, then pass it to Register,
 * which keeps it or returns the one already there. Collect later empties the registered
 * instruments. One lock guards the registry, while each instrument guards its own data points.
 */
using System.Text.RegularExpressions;

namespace Orvalis.Platform.Telemetry;

internal sealed partial class PlatformMetrics(IReadOnlyDictionary<string, string> globalTags, TimeProvider clock) : IPlatformMetrics
{
    private readonly OrderedDictionary<string, IInstrument> _instruments = [];
    private readonly Lock _lock = new();

    /// <summary>
    /// The instrument is built before the name is looked up, so conflicting tags throw even if the
    /// counter already exists.
    /// </summary>
    public ICounter CreateCounter(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null) =>
        Register(name, new DeltaAggregationCounter(GetMetricFullyQualifiedName(name, unit), description, unit, CombineTags(tags), clock));

    public IGauge CreateGauge(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null) =>
        Register(name, new DeltaAggregationGauge(GetMetricFullyQualifiedName(name, unit), description, unit, CombineTags(tags), clock));

    public IHistogram CreateHistogram(
        string name,
        string? description = null,
        string? unit = null,
        IEnumerable<KeyValuePair<string, string>>? tags = null,
        IEnumerable<double>? explicitBounds = null) =>
        Register(name, new DeltaAggregationHistogram(GetMetricFullyQualifiedName(name, unit), description, unit, CombineTags(tags), clock, explicitBounds));

    public IReadOnlyList<ICounter> GetCounterList()
    {
        lock (_lock)
            return [.. _instruments.Values.OfType<ICounter>()];
    }

    /// <summary>Returns the data of all instruments since the last collection.</summary>
    public IReadOnlyList<Metric> Collect()
    {
        // The copy lets instruments be collected outside the registry's lock, so collection does
        // not block the creation of others.
        IInstrument[] instruments;
        lock (_lock)
            instruments = [.. _instruments.Values];
        // Collecting clears each instrument's points, so the caller holds the only copy of this
        // data. Unchanged instruments return null, which OfType drops.
        return [.. instruments.Select(static instrument => instrument.Collect()).OfType<Metric>()];
    }

    /// <summary>
    /// Joins the parts that are not blank: "Load Time" and "ms" give "load_time_ms". Lower-casing
    /// must come first, because the pattern would replace capitals with underscores.
    /// </summary>
    internal static string GetMetricFullyQualifiedName(string? name, string? unit) =>
        InvalidCharacters.Replace(string.Join("_", new[] { name, unit }.Where(static part => !string.IsNullOrWhiteSpace(part))).ToLowerInvariant(), "_");

    /// <summary>
    /// The key is the name as given, without the unit. A second call with another unit, description
    /// or tags therefore returns the first instrument unchanged.
    /// </summary>
    private T Register<T>(string name, T created) where T : IInstrument
    {
        lock (_lock)
        {
            if (_instruments.TryAdd(name, created))
                return created;
            return _instruments[name] is T existing
                ? existing
                : throw new ArgumentException($"[Telemetry] Cannot create a different metric of type `{typeof(T).Name}` with the same name as an existing metric");
        }
    }

    private OrderedDictionary<string, string> CombineTags(IEnumerable<KeyValuePair<string, string>>? tags)
    {
        // Works on a copy, so one instrument's tags never reach the shared global tags.
        var all = new OrderedDictionary<string, string>(globalTags);
        foreach (var (key, value) in tags ?? [])
        {
            // Throws if the key is already present, even with an equal value.
            if (!all.TryAdd(key, value))
                throw new ArgumentException($"[Telemetry] Cannot add tag `{key}` since it is a default global tag");
        }
        return all;
    }

    [GeneratedRegex("[^a-z0-9_.]")]
    private static partial Regex InvalidCharacters { get; }
}
