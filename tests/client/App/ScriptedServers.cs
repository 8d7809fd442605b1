using Engine;
using Engine.Loop;
using Google.Protobuf;
using Quenda;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Fake servers. Tests set the responses and check the requests.</summary>
public sealed class ScriptedServers : IQuendaClient
{
    private readonly EngineHost _host = EngineHost.Current!;
    private readonly Dictionary<string, Action<IMessage>> _listeners = [];
    private bool _disposed;

    public event Action<QuendaNetWorkState, NetworkError?>? NetWorkStateChangedEvent;

    /// <summary>Creates the response for each route: a message or an error. Requests on other routes never get a response.</summary>
    public Dictionary<string, Func<IMessage, object>> Responses { get; init; } = [];

    /// <summary>All requests, with the time at which the game made them.</summary>
    public List<(string Route, IMessage Message, double Time)> Requests { get; } = [];

    /// <summary>Whether connections succeed.</summary>
    public bool Reachable { get; set; } = true;

    /// <summary>The delay of each response in seconds.</summary>
    public double ResponseDelay { get; set; }

    public int Connections { get; private set; }

    public int Quality => 0;

    public QuendaClientState State { get; private set; } = QuendaClientState.Inited;

    public ISerializerFactory SerializerFactory { get; set; } = new SerializerFactory();

    public void Connect(string host, int port, string? handshakeOpts = null)
    {
        State = QuendaClientState.Connecting;
        Connections++;
        _host.Post(() => Change(
            Reachable ? QuendaClientState.Connected : QuendaClientState.Inited,
            Reachable ? QuendaNetWorkState.Connected : QuendaNetWorkState.FailToConnect));
    }

    public void Connect(string host, int port, IReadOnlyDictionary<string, string> handshakeOpts) => Connect(host, port);

    public void Request<T>(string route, IMessage msg, int timeout, Action<T> action, Action<QuendaError>? errorAction) =>
        Request(route, msg, action, errorAction, timeout);

    public void Request<T>(string route, object msg, Action<T> action, Action<QuendaError>? errorAction, int timeout = IQuendaClient.WithoutTimeout)
    {
        Requests.Add((route, (IMessage)msg, _host.Time));
        if (State != QuendaClientState.Connected)
        {
            errorAction?.Invoke(new QuendaError("QcRcInvalidState", "There is no connection."));
            return;
        }
        _host.Post(() =>
        {
            if (State != QuendaClientState.Connected)
                errorAction?.Invoke(new QuendaError("QcRcReset", "The connection was lost."));
            else if (Responses.TryGetValue(route, out var createResponse))
                Respond(createResponse((IMessage)msg)).Detach();
        });

        async Task Respond(object response)
        {
            if (ResponseDelay > 0)
                await _host.Delay(ResponseDelay * 1000);
            if (response is QuendaError error)
                errorAction?.Invoke(error);
            else
                action((T)response);
        }
    }

    public void Notify(string route, object msg, int timeout = IQuendaClient.WithoutTimeout) => Requests.Add((route, (IMessage)msg, _host.Time));

    public void OnRoute<T>(string route, Action<T> action) => _listeners[route] = message => action((T)message);

    public void OffRoute(string route) => _listeners.Remove(route);

    public void SetResponse<TRequest, TResponse>(MetagameRoute<TRequest, TResponse> route, Func<TRequest, TResponse> createResponse)
        where TRequest : IMessage<TRequest>, new()
        where TResponse : IMessage<TResponse>, new() =>
        Responses[route.Name] = request => createResponse((TRequest)request);

    public void Push(string route, IMessage message) => _listeners.GetValueOrDefault(route)?.Invoke(message);

    /// <summary>Ends the connection as if a cable had been cut.</summary>
    public void DropConnection() => Disconnect();

    public void Disconnect()
    {
        ObjectDisposedException.ThrowIf(_disposed, this);
        if (State == QuendaClientState.Inited)
            return;
        State = QuendaClientState.Inited;
        _host.Post(() => NetWorkStateChangedEvent?.Invoke(QuendaNetWorkState.Disconnected, null));
    }

    public void ClearAllCallbacks()
    {
    }

    public void RemoveAllOnRouteEvents() => _listeners.Clear();

    public void Dispose()
    {
        Disconnect();
        _disposed = true;
    }

    private void Change(QuendaClientState state, QuendaNetWorkState networkState)
    {
        State = state;
        NetWorkStateChangedEvent?.Invoke(networkState, null);
    }
}
