using Orvalis.Platform.Metagame;

namespace Orvalis.Platform;

public sealed class MetagameConnectionOptions
{
    public string Host { get; set; } = "";

    public int Port { get; set; }

    /// <summary>Decides what happens to the queue after a request in it has failed.</summary>
    public IMetagameConnectionQueueServerErrorHandler? CustomQueueServerErrorHandler { get; init; }

    /// <summary>Additional data that the servers receive when the game connects.</summary>
    public Dictionary<string, string> HandshakeParameters { get; init; } = [];

    /// <summary>The certificate file of the CA that the servers use. If there is none, only local servers can be reached.</summary>
    public string? CertificateName { get; init; }

    /// <summary>The maximum number of retries after a failed attempt to connect.</summary>
    public int ConnectionRetries { get; init; }

    public int ConnectionTimeoutInSeconds { get; init; } = 4;

    public bool IsAutomaticReconnectionEnabled { get; init; } = true;

    /// <summary>Whether cancelled requests are removed from the queue. Otherwise, they keep their place and are still sent.</summary>
    public bool RemoveCanceledQueuedRequests { get; init; }

    /// <summary>Replaces or wraps the platform's own client, for example to simulate latency or servers.</summary>
    public Func<IMetagameClient, IMetagameClient>? Client { get; init; }
}

/// <summary>
/// A game's own handling of failed requests in the queue. After a failure, the queue stops until the game connects again. If
/// <see cref="MetagameConnectionOptions.RemoveCanceledQueuedRequests"/> is set, the game can also cancel the failed request to
/// continue.
/// </summary>
public interface IMetagameConnectionQueueServerErrorHandler
{
    void HandleQueuedRequestFailure(QueuedRequestMetadata request, MetagameServerError error);
}
