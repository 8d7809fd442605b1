using Orvalis.Platform.Telemetry;

namespace Orvalis.Platform;

/// <summary>Creates metric instruments. If an instrument of the same type and name already exists, it is returned instead.</summary>
public interface IPlatformMetrics
{
    ICounter CreateCounter(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null);

    IGauge CreateGauge(string name, string? description = null, string? unit = null, IEnumerable<KeyValuePair<string, string>>? tags = null);

    IHistogram CreateHistogram(
        string name,
        string? description = null,
        string? unit = null,
        IEnumerable<KeyValuePair<string, string>>? tags = null,
        IEnumerable<double>? explicitBounds = null);

    IReadOnlyList<ICounter> GetCounterList();
}
