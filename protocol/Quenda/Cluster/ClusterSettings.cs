namespace NQuenda;

/// <summary>Settings of the calls between servers. The address may hold a password and is never logged.</summary>
public sealed record NatsConfig(string Endpoint)
{
    public int ConnectionTimeoutMs { get; init; } = 1000;

    public int MaxConnectionRetries { get; init; } = 3;

    public int RequestTimeoutMs { get; init; } = 5000;

    /// <summary>How long calls that were taken may still last when the server leaves.</summary>
    public int ServerShutdownDeadlineMs { get; init; } = 10_000;

    /// <summary>How many calls may be worked on at once; more are refused.</summary>
    public int MaxPendingMessages { get; init; } = 100;
}

/// <summary>Settings of the service discovery.</summary>
/// <param name="Endpoints">The address of the store that lists them.</param>
/// <param name="EtcdPrefix">What the keys of this cluster begin with.</param>
/// <param name="ServerTypeFilters">The types of the servers to hear of.</param>
public sealed record SDConfig(string Endpoints, string EtcdPrefix, IReadOnlyList<string> ServerTypeFilters)
{
    /// <summary>How long a server that says nothing more stays listed.</summary>
    public int HeartbeatTTLSec { get; init; } = 30;

    /// <summary>How often the whole list is read, should news have been lost.</summary>
    public int SyncServersIntervalSec { get; init; } = 60;

    public int MaxNumberOfRetries { get; init; } = 20;

    public int RetryDelayMilliseconds { get; init; } = 500;
}
