namespace Orvalis.Platform;

/// <summary>The timeout and the retries of a request.</summary>
public sealed record PlatformNetworkingOptions
{
    public const int DefaultRequestTimeoutInSeconds = 30;
    public const int DefaultExponentialBackoffRetryIntervalInSeconds = 1;
    public const int DefaultExponentialBackoffMaxAttempts = 5;

    public static PlatformNetworkingOptions Default { get; } = new();

    /// <summary>The timeout of each attempt, or 0 for none.</summary>
    public int RequestTimeoutInSeconds { get; init; } = DefaultRequestTimeoutInSeconds;

    /// <summary>Exponential backoff: the pause before the first retry is twice this long, and doubles with each further retry.</summary>
    public int ExponentialBackoffRetryIntervalInSeconds { get; init; } = DefaultExponentialBackoffRetryIntervalInSeconds;

    public int ExponentialBackoffMaxAttempts { get; init; } = DefaultExponentialBackoffMaxAttempts;

    /// <summary>The maximum pause between two attempts, or 0 for no limit.</summary>
    public int MaxRetryIntervalInSeconds { get; init; }

    /// <summary>Whether requests that timed out are also retried.</summary>
    internal bool RetriesTimeouts { get; init; }

    /// <summary>Cancels further retries, for example when the response is no longer needed.</summary>
    internal CancellationToken CancellationToken { get; init; }

    /// <summary>Retries until the server accepts or rejects the request.</summary>
    internal static PlatformNetworkingOptions RetryUntilAnswered(CancellationToken token) =>
        new() { ExponentialBackoffMaxAttempts = int.MaxValue, MaxRetryIntervalInSeconds = 64, RetriesTimeouts = true, CancellationToken = token };
}
