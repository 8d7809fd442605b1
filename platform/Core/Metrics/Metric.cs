/*
 * Holds collected measurements in the shape in which they are serialised. An instrument fills data
 * points, wraps them in its own MetricType and puts that into a Metric, whose typed properties
 * expose it under the key for its type.
 */
using Newtonsoft.Json;

namespace Orvalis.Platform.Telemetry;

// The data of instruments, as OpenTelemetry JSON.

/// <summary>The data of one instrument. Exactly one of Sum, Gauge and Histogram is set, depending on the instrument's type.</summary>
internal sealed record Metric(string? Description, string Name, string? Unit, [property: JsonIgnore] MetricType MetricType)
{
    /// <summary>
    /// The cast gives null for other metric types, and a null property is left out of the JSON.
    /// </summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public Sum? Sum => MetricType as Sum;

    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public Gauge? Gauge => MetricType as Gauge;

    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public Histogram? Histogram => MetricType as Histogram;
}

internal enum AggregationTemporality
{
    Unspecified,
    Delta,
    Cumulative,
}

internal abstract record MetricType
{
    /// <summary>
    /// Json.NET treats properties without an order as -1, so -2 puts this one before DataPoints.
    /// </summary>
    [JsonProperty(Order = -2)]
    public AggregationTemporality AggregationTemporality => AggregationTemporality.Delta;
}

internal sealed record Sum(IReadOnlyList<NumberDataPoint> DataPoints, bool IsMonotonic = true) : MetricType;

internal sealed record Gauge(IReadOnlyList<NumberDataPoint> DataPoints) : MetricType;

internal sealed record Histogram(IReadOnlyList<HistogramDataPoint> DataPoints) : MetricType;

internal abstract class DataPoint
{
    public IReadOnlyList<Attribute> Attributes { get; init; } = [];

    public long StartTimeUnixNano { get; init; }

    public long TimeUnixNano { get; set; }
}

internal sealed class NumberDataPoint : DataPoint
{
    public int AsDouble { get; set; }
}

internal sealed class HistogramDataPoint : DataPoint
{
    public double Sum { get; set; }

    /// <summary>
    /// Zero marks a new point, for which Observe first sets the bounds, buckets, minimum and
    /// maximum.
    /// </summary>
    public int Count { get; set; }

    public double Min { get; set; }

    public double Max { get; set; }

    public int Flags => 1;

    public IReadOnlyList<double> ExplicitBounds { get; set; } = [];

    /// <summary>
    /// Has one more element than the bounds, for larger values. Bounds are inclusive: with 10 and
    /// 20, the value 10 counts at index 0, 15 at 1 and 25 at 2.
    /// </summary>
    public int[] BucketCounts { get; set; } = [];
}

internal sealed record Attribute(string Key, Value Value);

internal sealed record Value(string StringValue);
