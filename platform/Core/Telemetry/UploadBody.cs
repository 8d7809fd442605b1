namespace Orvalis.Platform.Telemetry;

// The body of a metrics upload, as OpenTelemetry JSON.

internal sealed record TelemetryServiceRequestBody(IReadOnlyList<ResourceMetric> ResourceMetrics);

internal sealed record ResourceMetric(MetricSource Resource, IReadOnlyList<ScopeMetric> ScopeMetrics);

internal sealed record MetricSource(IReadOnlyList<Attribute> Attributes, int DroppedAttributesCount = 0);

internal sealed record ScopeMetric(IReadOnlyList<Metric> Metrics);
