using System.Collections.Specialized;
using Engine.Loop;
using Orvalis.Platform.ApplicationEvents;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Telemetry;

internal sealed class PlatformTelemetry : IPlatformTelemetry, IDisposable
{
    private static readonly Endpoint<TelemetryServiceRequestBody, object> Upload = Endpoint.Post<TelemetryServiceRequestBody, object>("/v1/metrics");

    private readonly ServiceClient _service;
    private readonly IPlatformLogger _logger;
    private readonly PlatformMetrics _metrics;
    private readonly MetricSource _resource;
    private readonly double _sampleValue;
    private readonly FlushLoop _loop;

    /// <param name="sampleValue">A random number from 0 to 1. Metrics are uploaded if the sampling rate is above it.</param>
    public PlatformTelemetry(
        TelemetryOptions options,
        IPlatformIdentification identification,
        PlatformType platform,
        PlatformApplicationEvents events,
        IPlatformNetworking networking,
        IPlatformLogger logger,
        TimeProvider clock,
        double sampleValue)
    {
        Options = options;
        // Leaves out the charset, because collectors expect only the media type.
        _service = new ServiceClient(networking, PlatformServiceHosts.TelemetryHost) { Headers = new NameValueCollection { ["Content-Type"] = "application/json" } };
        _logger = logger;
        _sampleValue = sampleValue;
        logger.LogDebug("[Telemetry] sampling rate: {0}, flush interval: {1}, additional global tags: [{2}]",
            objects:
            [
                options.SamplingRate,
                options.FlushInterval,
                string.Join(", ", options.AdditionalGlobalTags.Select(static tag => $"{tag.Key}: {tag.Value}")),
            ]);
        UpdateSamplingRate(options.SamplingRate);
        var tags = new OrderedDictionary<string, string>
        {
            ["game_id"] = identification.GameTokenId,
            ["sdk_environment"] = identification.Environment.ToString(),
            ["platform"] = platform.ToString(),
            ["game_version"] = identification.GameVersion,
            ["sdk_version"] = identification.PlatformVersion,
        };
        foreach (var (key, value) in options.AdditionalGlobalTags)
            tags.Add(key, value);
        _metrics = new PlatformMetrics(tags, clock);
        _resource = new MetricSource([new Attribute("service.name", new Value(identification.TenantId))]);
        _loop = new FlushLoop(events, clock, () => Options.FlushInterval, Flush);
    }

    public TelemetryOptions Options { get; set; }

    public IPlatformMetrics Metrics => _metrics;

    private bool IsEnabled => _sampleValue < Options.SamplingRate;

    public void UpdateSamplingRate(double rate)
    {
        Options.SamplingRate = rate;
        if (IsEnabled)
            _logger.LogInfo("[Telemetry] User was sampled, telemetry enabled.");
    }

    public void Dispose() => _loop.Dispose();

    private void Flush()
    {
        if (!IsEnabled || _metrics.Collect() is not { Count: > 0 } collected)
            return;
        _logger.LogInfo("[Telemetry] Flushing metrics");
        _service.Send(Upload, new TelemetryServiceRequestBody([new ResourceMetric(_resource, [new ScopeMetric(collected)])])).Detach();
    }
}
