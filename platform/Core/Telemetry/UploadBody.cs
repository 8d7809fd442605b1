using Newtonsoft.Json;

namespace Orvalis.Platform.Telemetry;

// The records of an upload, in the JSON form of the OpenTelemetry protocol.

internal sealed record TelemetryServiceRequestBody(
    [property: JsonProperty("resourceMetrics")] IReadOnlyList<ResourceMetric> ResourceMetrics);

internal sealed record ResourceMetric(
    [property: JsonProperty("resource")] Resource Resource,
    [property: JsonProperty("scopeMetrics")] IReadOnlyList<ScopeMetric> ScopeMetrics);

internal sealed record Resource(
    [property: JsonProperty("attributes")] IReadOnlyList<Attribute> Attributes,
    [property: JsonProperty("droppedAttributesCount")] int DroppedAttributesCount = 0);

internal sealed record ScopeMetric(
    [property: JsonProperty("metrics")] IReadOnlyList<Metric> Metrics);

/// <summary>What one instrument has recorded; exactly one of the last three is there, and tells the kind.</summary>
internal sealed record Metric(
    [property: JsonProperty("description")] string? Description,
    [property: JsonProperty("name")] string Name,
    [property: JsonProperty("unit")] string? Unit,
    [property: JsonIgnore] MetricType MetricType)
{
    [JsonProperty("sum", NullValueHandling = NullValueHandling.Ignore)]
    public Sum? Sum => MetricType as Sum;

    [JsonProperty("gauge", NullValueHandling = NullValueHandling.Ignore)]
    public Gauge? Gauge => MetricType as Gauge;

    [JsonProperty("histogram", NullValueHandling = NullValueHandling.Ignore)]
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
    [JsonProperty("aggregationTemporality", Order = -2)]
    public AggregationTemporality AggregationTemporality => AggregationTemporality.Delta;
}

internal sealed record Sum(
    [property: JsonProperty("dataPoints")] IReadOnlyList<NumberDataPoint> DataPoints,
    [property: JsonProperty("isMonotonic")] bool IsMonotonic = true) : MetricType;

internal sealed record Gauge(
    [property: JsonProperty("dataPoints")] IReadOnlyList<NumberDataPoint> DataPoints) : MetricType;

internal sealed record Histogram(
    [property: JsonProperty("dataPoints")] IReadOnlyList<HistogramDataPoint> DataPoints) : MetricType;

internal abstract class DataPoint
{
    [JsonProperty("attributes")]
    public IReadOnlyList<Attribute> Attributes { get; init; } = [];

    [JsonProperty("startTimeUnixNano")]
    public long StartTimeUnixNano { get; init; }

    [JsonProperty("timeUnixNano")]
    public long TimeUnixNano { get; set; }
}

internal sealed class NumberDataPoint : DataPoint
{
    [JsonProperty("asDouble")]
    public int AsDouble { get; set; }
}

internal sealed class HistogramDataPoint : DataPoint
{
    [JsonProperty("sum")]
    public double Sum { get; set; }

    [JsonProperty("count")]
    public int Count { get; set; }

    [JsonProperty("min")]
    public double Min { get; set; }

    [JsonProperty("max")]
    public double Max { get; set; }

    [JsonProperty("flags")]
    public int Flags => 1;

    [JsonProperty("explicitBounds")]
    public IReadOnlyList<double> ExplicitBounds { get; set; } = [];

    [JsonProperty("bucketCounts")]
    public int[] BucketCounts { get; set; } = [];
}

internal sealed record Attribute(
    [property: JsonProperty("key")] string Key,
    [property: JsonProperty("value")] Value Value);

internal sealed record Value(
    [property: JsonProperty("stringValue")] string StringValue);
