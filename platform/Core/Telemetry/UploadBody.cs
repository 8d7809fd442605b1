namespace Orvalis.Platform.Telemetry;

// The records of an upload, in the JSON form of the OpenTelemetry protocol.

internal sealed record TelemetryServiceRequestBody(IReadOnlyList<ResourceMetric> ResourceMetrics);

internal sealed record ResourceMetric(MetricSource Resource, IReadOnlyList<ScopeMetric> ScopeMetrics);

internal sealed record MetricSource(IReadOnlyList<Attribute> Attributes, int DroppedAttributesCount = 0);

internal sealed record ScopeMetric(IReadOnlyList<Metric> Metrics);
