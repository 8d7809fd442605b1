namespace Orvalis.Platform;

/// <summary>How long to wait for an answer, and how often to ask again.</summary>
public sealed record PlatformNetworkingOptions
{
    public static PlatformNetworkingOptions Default { get; } = new();

    /// <summary>How long one attempt may take; 0 for as long as it wants.</summary>
    public int RequestTimeoutInSeconds { get; init; } = 30;

    /// <summary>Half the pause before the second attempt; each further pause is twice as long.</summary>
    public int ExponentialBackoffRetryIntervalInSeconds { get; init; } = 1;

    public int ExponentialBackoffMaxAttempts { get; init; } = 5;

    /// <summary>The longest pause between two attempts, or 0 for no limit.</summary>
    public int MaxRetryIntervalInSeconds { get; init; }
}
