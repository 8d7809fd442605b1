namespace Orvalis.Platform;

/// <summary>Sends requests to the metagame servers.</summary>
public interface IMetagameRequester
{
    /// <summary>Sends a request at once. Failures are <see cref="MetagameServerError"/>s in the result.</summary>
    Task<Result<T>> Request<T>(string route, object parameters);
}

/// <summary>
/// A game's connection to its own servers. Requests that come too early wait for it. Everything is called, and calls
/// back, on the main thread.
/// </summary>
public interface IMetagameConnection : IMetagameRequester
{
    event Action? OnConnected;

    event Action? OnReconnected;

    event Action? OnKicked;

    /// <summary>Raised when the connection has ended, with the error if there was one.</summary>
    event Action<MetagameConnectionError?>? OnDisconnected;

    event Action<MetagameConnectionError>? OnFailedToConnect;

    bool IsConnected { get; }

    IMetagameConnectionQueueServerErrorHandler? QueueServerErrorHandler { get; set; }

    /// <summary>Sends a request when all earlier ones of the queue have been answered. The task is cancelled when the request is dropped.</summary>
    /// <param name="parameters">Asked for the body when it is the request's turn.</param>
    (QueuedRequestMetadata Metadata, Task<Result<T>> Response) QueueRequest<T>(string route, Func<object> parameters, QueuedRequestOptions? options = null);

    void CancelQueuedRequest(int identifier);

    /// <summary>Hears what the servers say unasked.</summary>
    void Subscribe<T>(string route, Action<T> callback);

    void ClearRouteSubscriptions(string route);

    void ClearAllSubscriptions();

    /// <summary>Connects with the player's account, and signs the player in first if that has not happened yet.</summary>
    Task<Result> Connect(CancellationToken token = default);

    /// <param name="isForceful">Whether <see cref="OnDisconnected"/> shall tell of it.</param>
    void Disconnect(bool isForceful = false);
}

/// <param name="ShouldHandleError">Whether a failure stops the queue and ends the connection; else the next request follows.</param>
public sealed record QueuedRequestOptions(bool ShouldHandleError = true);

public sealed record QueuedRequestMetadata(int Identifier, string Route, QueuedRequestOptions Options);
