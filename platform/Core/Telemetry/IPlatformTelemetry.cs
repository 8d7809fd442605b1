namespace Orvalis.Platform;

/// <summary>Collects the platform's metrics, and uploads them from a sample of installs.</summary>
public interface IPlatformTelemetry
{
    /// <summary>What counts from the next upload on.</summary>
    TelemetryOptions Options { get; set; }

    IPlatformMetrics Metrics { get; }

    /// <summary>Changes the share of installs that upload, from 0 to 1. Each install keeps its place in the sample.</summary>
    void UpdateSamplingRate(double rate);
}
