namespace Orvalis.Platform;

/// <summary>Collects the platform's metrics. Only a sample of all installs uploads them.</summary>
public interface IPlatformTelemetry
{
    /// <summary>Changes to the sampling rate and interval apply from the next upload on. Global tags are only read at the start.</summary>
    TelemetryOptions Options { get; set; }

    IPlatformMetrics Metrics { get; }

    /// <summary>
    /// Sets the fraction of installs that upload metrics, from 0 to 1. Whether this install is one of them depends on a random
    /// number, which stays the same until the game restarts.
    /// </summary>
    void UpdateSamplingRate(double rate);
}
