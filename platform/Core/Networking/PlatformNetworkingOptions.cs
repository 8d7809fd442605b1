namespace Orvalis.Platform;

/// <summary>Time-out and retries of a request.</summary>
public sealed record PlatformNetworkingOptions
{
    public const int DefaultRequestTimeoutInSeconds = 30;
    public const int DefaultExponentialBackoffRetryIntervalInSeconds = 1;
    public const int DefaultExponentialBackoffMaxAttempts = 5;

    public static PlatformNetworkingOptions Default { get; } = new();

    /// <summary>The time-out of one attempt; 0 for none.</summary>
    public int RequestTimeoutInSeconds { get; init; } = DefaultRequestTimeoutInSeconds;

    /// <summary>Exponential backoff: half the pause before the second attempt; each further pause is twice as long.</summary>
    public int ExponentialBackoffRetryIntervalInSeconds { get; init; } = DefaultExponentialBackoffRetryIntervalInSeconds;

    public int ExponentialBackoffMaxAttempts { get; init; } = DefaultExponentialBackoffMaxAttempts;

    /// <summary>The longest pause between two attempts, or 0 for no limit.</summary>
    public int MaxRetryIntervalInSeconds { get; init; }
}
