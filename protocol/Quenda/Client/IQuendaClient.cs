using Google.Protobuf;

namespace Quenda;

/// <summary>
/// A client of the game's servers: requests with one answer each, notifications without any, and pushes by route.
/// Everything is called, and calls back, on the main thread. Time-outs are whole seconds.
/// </summary>
public interface IQuendaClient : IDisposable
{
    const int WithoutTimeout = -1;

    event Action<QuendaNetWorkState, NetworkError?>? NetWorkStateChangedEvent;

    /// <summary>The round-trip time in milliseconds.</summary>
    int Quality { get; }

    QuendaClientState State { get; }

    ISerializerFactory SerializerFactory { get; set; }

    /// <summary>Starts to connect; the outcome comes as an event.</summary>
    /// <param name="handshakeOpts">A JSON object with what the server wants to know first.</param>
    void Connect(string host, int port, string? handshakeOpts = null);

    void Connect(string host, int port, IReadOnlyDictionary<string, string> handshakeOpts);

    /// <summary>Sends a request; exactly one of the callbacks follows. Messages travel as the server wants them, texts as they are, all else as JSON.</summary>
    void Request<T>(string route, object msg, Action<T> action, Action<QuendaError>? errorAction, int timeout = WithoutTimeout);

    void Request<T>(string route, IMessage msg, int timeout, Action<T> action, Action<QuendaError>? errorAction);

    /// <summary>Sends a text, and hands over the answer's.</summary>
    void Request(string route, string text, int timeout, Action<string> action, Action<QuendaError>? errorAction) => Request(route, text, action, errorAction, timeout);

    /// <summary>Sends a request without a body.</summary>
    void Request<T>(string route, Action<T> action, Action<QuendaError>? errorAction) => Request(route, "", action, errorAction);

    /// <summary>Sends a request without a body, and hands over the answer's text.</summary>
    void Request(string route, Action<string> action, Action<QuendaError>? errorAction) => Request<string>(route, action, errorAction);

    /// <summary>Sends something that needs no answer.</summary>
    /// <param name="timeout">After this time it need not leave any more.</param>
    void Notify(string route, object msg, int timeout = WithoutTimeout);

    /// <inheritdoc cref="Notify(string, object, int)"/>
    void Notify(string route, int timeout, object msg) => Notify(route, msg, timeout);

    /// <summary>Hears what the server pushes on a route; several may listen.</summary>
    void OnRoute<T>(string route, Action<T> action);

    /// <summary>Removes all who listen to a route.</summary>
    void OffRoute(string route);

    void Disconnect();

    /// <summary>Forgets all waiting requests without calling back.</summary>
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
