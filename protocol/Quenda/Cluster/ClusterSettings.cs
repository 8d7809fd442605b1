namespace NQuenda;

/// <summary>The settings for calls between servers. The address may contain a password, so do not log it.</summary>
public sealed record NatsConfig(string Endpoint)
{
    public int ConnectionTimeoutMs { get; init; } = 1000;

    public int MaxConnectionRetries { get; init; } = 3;

    public int RequestTimeoutMs { get; init; } = 5000;

    /// <summary>The time that running calls get to finish when the server leaves the cluster.</summary>
    public int ServerShutdownDeadlineMs { get; init; } = 10_000;

    /// <summary>How many calls can run at the same time. Further calls are rejected.</summary>
    public int MaxPendingMessages { get; init; } = 100;
}

/// <summary>The settings for service discovery.</summary>
/// <param name="Endpoints">The address of etcd, which stores the list of servers.</param>
/// <param name="EtcdPrefix">The prefix of all keys of this cluster.</param>
/// <param name="ServerTypeFilters">The types of servers to report.</param>
public sealed record SDConfig(string Endpoints, string EtcdPrefix, IReadOnlyList<string> ServerTypeFilters)
{
    /// <summary>How long a server stays listed after its last heartbeat.</summary>
    public int HeartbeatTTLSec { get; init; } = 30;

    /// <summary>How often to read the whole list of servers, in case changes were missed.</summary>
    public int SyncServersIntervalSec { get; init; } = 60;

    public int MaxNumberOfRetries { get; init; } = 20;

    public int RetryDelayMilliseconds { get; init; } = 500;
}
