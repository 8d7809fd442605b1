using Google.Protobuf;

namespace Quenda;

/// <summary>
/// A client for the game's servers. A request gets one response, and a notification gets none. The server can also push messages.
/// Use the client on the main thread, where it also runs all callbacks. Timeouts are in whole seconds.
/// </summary>
public interface IQuendaClient : IDisposable
{
    const int WithoutTimeout = -1;

    event Action<QuendaNetWorkState, NetworkError?>? NetWorkStateChangedEvent;

    /// <summary>The round-trip time in milliseconds.</summary>
    int Quality { get; }

    QuendaClientState State { get; }

    ISerializerFactory SerializerFactory { get; set; }

    /// <summary>Starts connecting. <see cref="NetWorkStateChangedEvent"/> reports the result.</summary>
    /// <param name="handshakeOpts">A JSON object that is sent to the server before any request.</param>
    void Connect(string host, int port, string? handshakeOpts = null);

    void Connect(string host, int port, IReadOnlyDictionary<string, string> handshakeOpts);

    /// <summary>
    /// Sends a request and calls one of the callbacks. If the request cannot be sent, calls <paramref name="errorAction"/>
    /// immediately. Protobuf messages are sent in the server's format, strings unchanged, and everything else as JSON.
    /// </summary>
    void Request<T>(string route, object msg, Action<T> action, Action<QuendaError>? errorAction, int timeout = WithoutTimeout);

    void Request<T>(string route, IMessage msg, int timeout, Action<T> action, Action<QuendaError>? errorAction);

    /// <summary>Sends a string and passes on the response as a string.</summary>
    void Request(string route, string text, int timeout, Action<string> action, Action<QuendaError>? errorAction) =>
        Request(route, text, action, errorAction, timeout);

    /// <summary>Sends a request without a body.</summary>
    void Request<T>(string route, Action<T> action, Action<QuendaError>? errorAction) => Request(route, "", action, errorAction);

    /// <summary>Sends a request without a body and passes on the response as a string.</summary>
    void Request(string route, Action<string> action, Action<QuendaError>? errorAction) => Request<string>(route, action, errorAction);

    /// <summary>Sends a message that needs no response.</summary>
    /// <param name="timeout">If the message has not been sent after this time, it is discarded.</param>
    void Notify(string route, object msg, int timeout = WithoutTimeout);

    /// <inheritdoc cref="Notify(string, object, int)"/>
    void Notify(string route, int timeout, object msg) => Notify(route, msg, timeout);

    /// <summary>Adds a listener for pushed messages with the given route. There can be several for the same route.</summary>
    void OnRoute<T>(string route, Action<T> action);

    /// <summary>Removes all listeners for a route.</summary>
    void OffRoute(string route);

    void Disconnect();

    /// <summary>Discards the callbacks of all pending requests without calling them.</summary>
    void ClearAllCallbacks();

    void RemoveAllOnRouteEvents();
}

public enum QuendaClientState
{
    Inited,
    Connecting,
    Connected,
    Disconnecting,
    Unknown,
}

public enum QuendaNetWorkState
{
    Closed,
    Connecting,
    FailToConnect,
    Connected,
    Disconnected,
    Timeout,
    Error,
    Kicked,
}
