using Orvalis.Platform.Metagame;

namespace Orvalis.Platform;

/// <summary>The settings of a game's connection to its metagame servers.</summary>
public sealed class MetagameConnectionOptions
{
    public string Host { get; set; } = "";

    public int Port { get; set; }

    /// <summary>Decides what becomes of the queue when a request in it fails.</summary>
    public IMetagameConnectionQueueServerErrorHandler? CustomQueueServerErrorHandler { get; init; }

    /// <summary>What the servers are told of the game beside what they always get.</summary>
    public Dictionary<string, string> HandshakeParameters { get; init; } = [];

    /// <summary>The file of the authority that vouches for the servers. Without one only this machine can be reached.</summary>
    public string? CertificateName { get; init; }

    /// <summary>How many attempts may follow the first.</summary>
    public int ConnectionRetries { get; init; }

    public int ConnectionTimeoutInSeconds { get; init; } = 4;

    public bool IsAutomaticReconnectionEnabled { get; init; } = true;

    /// <summary>Whether a cancelled request makes room at once for the next in the queue.</summary>
    public bool RemoveCanceledQueuedRequests { get; init; }

    /// <summary>Puts another client in the place of the platform's own, or around it: a slow one, or one that needs no servers.</summary>
    public Func<IMetagameClient, IMetagameClient>? Client { get; init; }
}

/// <summary>A game's own answer to failures in the queue, which stands still until the game has done something.</summary>
public interface IMetagameConnectionQueueServerErrorHandler
{
    void HandleQueuedRequestFailure(QueuedRequestMetadata request, MetagameServerError error);
}
