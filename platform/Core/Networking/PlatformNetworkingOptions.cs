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

    /// <summary>Whether a time-out is followed by another attempt, as other failures are.</summary>
    internal bool RetriesTimeouts { get; init; }

    /// <summary>Ends the retries of what nobody wants to know any more.</summary>
    internal CancellationToken CancellationToken { get; init; }

    /// <summary>Those of what a service cannot begin without: it is asked for until there is an answer or a refusal.</summary>
    internal static PlatformNetworkingOptions RetryUntilAnswered(CancellationToken token) =>
        new() { ExponentialBackoffMaxAttempts = int.MaxValue, MaxRetryIntervalInSeconds = 64, RetriesTimeouts = true, CancellationToken = token };
}
