namespace Orvalis.Platform.Telemetry;

/// <summary>Keeps a sum for each set of tags. The same tags in a different order count as another set.</summary>
public interface ICounter
{
    /// <summary>The metric's name in uploads.</summary>
    string Name { get; }

    string? Description { get; }

    string? Unit { get; }

    /// <summary>When the counter was created, as Unix time in nanoseconds.</summary>
    long StartTime { get; }

    /// <summary>Always 0 because there is no overall total.</summary>
    int Record => 0;

    void Add(int i, params (string Key, string Value)[] tags);
}

/// <summary>Keeps the last value for each set of tags.</summary>
public interface IGauge
{
    void Set(int i, params (string Key, string Value)[] tags);
}

/// <summary>Counts values in buckets, separately for each set of tags.</summary>
public interface IHistogram
{
    void Observe(double value, params (string Key, string Value)[] tags);
}

internal sealed class DeltaAggregationCounter(string name, string? description, string? unit, IReadOnlyDictionary<string, string> tags, TimeProvider clock)
    : Instrument<NumberDataPoint>(name, description, unit, tags, clock), ICounter
{
    public void Add(int i, params (string Key, string Value)[] tags) => Change(tags, point => point.AsDouble += i);

    protected override MetricType CreateMetricType(IReadOnlyList<NumberDataPoint> points) => new Sum(points);
}

internal sealed class DeltaAggregationGauge(string name, string? description, string? unit, IReadOnlyDictionary<string, string> tags, TimeProvider clock)
    : Instrument<NumberDataPoint>(name, description, unit, tags, clock), IGauge
{
    public void Set(int i, params (string Key, string Value)[] tags) => Change(tags, point => point.AsDouble = i);

    protected override MetricType CreateMetricType(IReadOnlyList<NumberDataPoint> points) => new Gauge(points);
}

internal sealed class DeltaAggregationHistogram(
    string name,
    string? description,
    string? unit,
    IReadOnlyDictionary<string, string> tags,
    TimeProvider clock,
    IEnumerable<double>? explicitBounds)
    : Instrument<HistogramDataPoint>(name, description, unit, tags, clock), IHistogram
{
    private readonly double[] _bounds = [.. (explicitBounds ?? []).Order()];

    public void Observe(double value, params (string Key, string Value)[] tags) => Change(tags, point =>
    {
        if (point.Count == 0)
        {
            point.ExplicitBounds = _bounds;
            point.BucketCounts = new int[_bounds.Length + 1];
            point.Min = point.Max = value;
        }
        point.Count++;
        point.Sum += value;
        point.Min = Math.Min(point.Min, value);
        point.Max = Math.Max(point.Max, value);
        var found = Array.BinarySearch(_bounds, value);
        point.BucketCounts[found < 0 ? ~found : found]++;
    });

    protected override MetricType CreateMetricType(IReadOnlyList<HistogramDataPoint> points) => new Histogram(points);
}
