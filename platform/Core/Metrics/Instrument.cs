using System.Text.RegularExpressions;
using Logging;

namespace Orvalis.Platform.Telemetry;

/// <summary>Aggregates the measurements since the last collection into one data point for each set of tags.</summary>
internal abstract partial class Instrument<TPoint>(
    string name,
    string? description,
    string? unit,
    IReadOnlyDictionary<string, string> tags,
    TimeProvider clock) : IInstrument
    where TPoint : DataPoint, new()
{
    private const int MaxTagLength = 200;

    private readonly OrderedDictionary<string, TPoint> _points = [];
    private readonly Lock _lock = new();
    private bool _isDirty = true;

    public string Name => name;

    public string? Description => description;

    public string? Unit => unit;

    public long StartTime { get; } = Now(clock);

    public Metric? Collect()
    {
        lock (_lock)
        {
            if (!_isDirty)
                return null;
            _isDirty = false;
            var metric = new Metric(description, name, unit, CreateMetricType([.. _points.Values]));
            _points.Clear();
            return metric;
        }
    }

    protected abstract MetricType CreateMetricType(IReadOnlyList<TPoint> points);

    /// <summary>
    /// Updates the data point for a set of tags, or creates it. Invalid tags are logged and never throw, because metrics must not
    /// disturb the code that they measure.
    /// </summary>
    protected void Change((string Key, string Value)[] added, Action<TPoint> change)
    {
        var series = string.Concat(added.Select(static tag => $"{tag.Key}:{tag.Value},"));
        lock (_lock)
        {
            if (!_points.TryGetValue(series, out var point))
            {
                if (CombineTags(added) is not { } attributes)
                    return;
                point = new TPoint { Attributes = attributes, StartTimeUnixNano = StartTime };
                _points.Add(series, point);
            }
            change(point);
            point.TimeUnixNano = Now(clock);
            _isDirty = true;
        }
    }

    private static long Now(TimeProvider clock) => clock.GetUtcNow().ToUnixTimeMilliseconds() * 1_000_000;

    private List<Attribute>? CombineTags((string Key, string Value)[] added)
    {
        var all = new OrderedDictionary<string, string>(tags);
        foreach (var (key, value) in added)
        {
            if (all.TryAdd(key, value) || all[key] == value)
                continue;
            Log.Current.Write(LogKind.Error, $"{name} has ignored a measurement: its tag {key} already has a value other than {value}.");
            return null;
        }
        var attributes = new List<Attribute>();
        foreach (var (key, value) in all)
        {
            var (plainKey, plainValue) = (Sanitize(key), Sanitize(value));
            if (plainKey.Length + plainValue.Length <= MaxTagLength)
                attributes.Add(new Attribute(plainKey, new Value(plainValue)));
            else
                Log.Current.Write(LogKind.Warning, $"Ignoring invalid tag {key} with value {value}, errors found: should have at most 200 characters.");
        }
        return attributes;
    }

    private static string Sanitize(string text) => InvalidCharacters.Replace(text.ToLowerInvariant(), "_");

    [GeneratedRegex("[^a-zA-Z0-9_./-]")]
    private static partial Regex InvalidCharacters { get; }
}

internal interface IInstrument
{
    /// <summary>
    /// Returns the data since the last collection, or null if there is none. The first collection always returns a metric.
    /// </summary>
    Metric? Collect();
}
