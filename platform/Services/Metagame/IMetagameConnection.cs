namespace Orvalis.Platform;

public interface IMetagameRequester
{
    /// <summary>
    /// Sends a request that does not wait for other requests. If it fails, the result contains a
    /// <see cref="MetagameServerError"/>.
    /// </summary>
    Task<Result<T>> Request<T>(string route, object parameters);
}

/// <summary>
/// A game's connection to its own servers. Requests wait until it is established. Use it only on the main thread. Callbacks
/// also run there.
/// </summary>
public interface IMetagameConnection : IMetagameRequester
{
    event Action? OnConnected;

    event Action? OnReconnected;

    event Action? OnKicked;

    /// <summary>
    /// Raised when the connection is lost and is not being restored automatically, and after a forceful <see cref="Disconnect"/>.
    /// </summary>
    event Action<MetagameConnectionError?>? OnDisconnected;

    event Action<MetagameConnectionError>? OnFailedToConnect;

    bool IsConnected { get; }

    IMetagameConnectionQueueServerErrorHandler? QueueServerErrorHandler { get; set; }

    /// <summary>
    /// Adds a request to the queue, where it waits until all earlier ones have completed. If an earlier request fails, this one may
    /// be cancelled.
    /// </summary>
    /// <param name="parameters">Creates the body when it is the request's turn.</param>
    (QueuedRequestMetadata Metadata, Task<Result<T>> Response) QueueRequest<T>(string route, Func<object> parameters, QueuedRequestOptions? options = null);

    void CancelQueuedRequest(int identifier);

    /// <summary>Calls back for each message that the servers push on the given route.</summary>
    void Subscribe<T>(string route, Action<T> callback);

    void ClearRouteSubscriptions(string route);

    void ClearAllSubscriptions();

    /// <summary>
    /// Signs the player in if necessary, and connects with the account that signed in. Ignores any account that the player has
    /// recovered since then.
    /// </summary>
    Task<Result> Connect(CancellationToken token = default);

    /// <param name="isForceful">Whether to raise <see cref="OnDisconnected"/>.</param>
    void Disconnect(bool isForceful = false);
}

/// <param name="ShouldHandleError">
/// Whether a failure ends the connection. If not, the next request is sent. Custom error handlers decide for themselves.
/// </param>
public sealed record QueuedRequestOptions(bool ShouldHandleError = true);

public sealed record QueuedRequestMetadata(int Identifier, string Route, QueuedRequestOptions Options);
