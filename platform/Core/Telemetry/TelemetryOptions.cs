using System.Diagnostics.CodeAnalysis;

namespace Orvalis.Platform;

/// <summary>Which installs upload metrics, and how often.</summary>
public sealed class TelemetryOptions
{
    /// <summary>The fraction of installs that upload metrics, from 0 to 1. Any other value means none.</summary>
    public double SamplingRate
    {
        get;
        set => field = value is >= 0 and <= 1 ? value : 0;
    }

    /// <summary>Tags for every metric.</summary>
    [AllowNull]
    public IReadOnlyDictionary<string, string> AdditionalGlobalTags
    {
        get;
        set => field = value ?? new Dictionary<string, string>();
    } = new Dictionary<string, string>();

    /// <summary>Milliseconds between uploads.</summary>
    public int FlushInterval { get; set; } = 10000;
}
