namespace Orvalis.Platform;

/// <summary>The former attribution service. Its methods only log a warning that names its successor.</summary>
public interface IAdjust
{
    /// <summary>Always 0 because the service no longer has its own log.</summary>
    AdjustLogLevel AdjustOwnLogLevel => default;

    void LogEvent(string eventId);

    void AppWillOpen(string link);
}

public enum AdjustLogLevel
{
    Verbose = 1,
    Debug,
    Info,
    Warn,
    Error,
    Assert,
    Suppress,
}

public sealed record AdjustOptions
{
    /// <summary>The game's ID in the former attribution service. Has no effect.</summary>
    public string Token { get; init; } = "";
}

internal sealed class Adjust(IPlatformLogger logger) : IAdjust
{
    public void LogEvent(string eventId) => LogDeprecation();

    public void AppWillOpen(string link) => LogDeprecation();

    private void LogDeprecation() =>
        logger.LogWarning("The Adjust service is being deprecated and will be completely removed in a future release. Please migrate to the Singular service.");
}
