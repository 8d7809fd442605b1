namespace Orvalis.Platform;

/// <summary>The former attribution service. It only points to its successor.</summary>
public interface IAdjust
{
    /// <summary>Never set, as it writes no log of its own any more.</summary>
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

/// <summary>Switches that service on.</summary>
public sealed record AdjustOptions
{
    /// <summary>What it knew the game by.</summary>
    public string Token { get; init; } = "";
}

internal sealed class Adjust(IPlatformLogger logger) : IAdjust
{
    public void LogEvent(string eventId) => LogDeprecation();

    public void AppWillOpen(string link) => LogDeprecation();

    private void LogDeprecation() =>
        logger.LogWarning("The Adjust service is being deprecated and will be completely removed in a future release. Please migrate to the Singular service.");
}
