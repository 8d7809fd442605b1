using Orvalis.Platform.Telemetry;

namespace Orvalis.Platform;

/// <summary>Gives out metric instruments: one for each name, however often it is asked for.</summary>
public interface IPlatformMetrics
{
    ICounter CreateCounter(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null);

    IGauge CreateGauge(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null);

    IHistogram CreateHistogram(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null, IEnumerable<double>? explicitBounds = null);

    IReadOnlyList<ICounter> GetCounterList();
}
