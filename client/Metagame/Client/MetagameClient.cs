using Engine;
using Engine.Loop;
using Engine.Services;
using Google.Protobuf;
using Logging;
using Quenda;
using Taloran.Client.App;
using Taloran.Shared.Protos;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Client;

/// <summary>The game's connection to the account server. Raises an event when the connection is lost, but does not reconnect automatically.</summary>
/// <param name="findServer">Called before each attempt. Returns the address of the servers, or null if they are not available.</param>
/// <param name="client">Transports the messages. It is disposed with this connection.</param>
/// <param name="getAdvice">Returns what players can do to reach the servers. Null for local servers, which the game starts itself.</param>
public sealed class MetagameClient(Func<Task<ServerAddress?>> findServer, IQuendaClient client, Func<NetworkError?, string?>? getAdvice = null)
{
    private const string LogTag = "MetagameClient";
    private const string UpdateRequiredCode = "TVR-426";
    private const string MaintenanceCode = "TVR-503";
    private const int MaxBackoff = 8;

    private static readonly TimeSpan ProbeTimeout = TimeSpan.FromSeconds(10);

    private readonly EngineHost _host = EngineHost.Current!;
    private readonly CancellationTokenSource _cancellation = new();
    private bool _isListening;
    private bool _isReconnecting;
    private bool _hasTriedOnce;
    private int _reconnectRetries;
    private string _lastMessage = "";
    private NetworkError? _lastError;
    private Action? _onProbed;

    public event Action? Connected;

    /// <summary>Raised when an attempt to connect has failed.</summary>
    public event Action? Failed;

    public event Action? Reconnected;

    /// <summary>Raised when a connection was lost, but not after <see cref="Disconnect"/>.</summary>
    public event Action? Disconnected;

    /// <summary>Raised when the servers require a newer version of the game, after closing the connection.</summary>
    public event Action? UpdateRequired;

    /// <summary>Raised when the servers are under maintenance, after closing the connection.</summary>
    public event Action? Maintenance;

    public bool IsConnected => client.State == QuendaClientState.Connected;

    /// <summary>The servers of this connection, or null while they are unknown.</summary>
    public ServerAddress? Server { get; private set; }

    /// <summary>The host name or IP address of the servers, or an empty string while they are unknown.</summary>
    public string Host => Server?.Host ?? "";

    /// <summary>What the player can do to reach the servers, or null if there is nothing.</summary>
    public string? Advice => getAdvice?.Invoke(_lastError);

    /// <summary>Cancelled when the connection is closed for good.</summary>
    public CancellationToken CancellationToken => _cancellation.Token;

    public void Connect() => Connect(reconnecting: false);

    /// <summary>Checks whether the servers that the player has configured can be reached. If not, <see cref="Advice"/> says what to do.</summary>
    public void Probe(Action onCompleted)
    {
        if (getAdvice == null)
        {
            onCompleted();
            return;
        }
        _onProbed = onCompleted;
        Connect();
    }

    /// <summary>Reconnects. Has no effect while there is a connection or an attempt to connect.</summary>
    public void Reconnect()
    {
        // Does nothing until the end of the old connection has been reported. Otherwise, its events would be mistaken for those of the new one.
        if (_hasTriedOnce && !_isListening)
            Connect(reconnecting: true);
    }

    /// <summary>Reconnects with exponential backoff.</summary>
    /// <param name="maxRetriesExceeded">Called instead if there were more attempts than <paramref name="maxRetries"/>.</param>
    public void TryReconnect(int maxRetries, Action? maxRetriesExceeded = null)
    {
        if (_reconnectRetries > maxRetries)
        {
            Logger.LogInfo(LogTag, $"Max retries exceeded ({_reconnectRetries})");
            maxRetriesExceeded?.Invoke();
            return;
        }
        Logger.LogInfo(LogTag, $"Will reconnect (retries: {_reconnectRetries})");
        ReconnectLater(NetworkUtils.CalculateRetryBackoff(++_reconnectRetries, MaxBackoff)).Detach();
    }

    /// <summary>Closes the connection without raising an event.</summary>
    public void Disconnect()
    {
        _isListening = false;
        client.Disconnect();
    }

    /// <summary>Closes the connection as if it had been lost. Has no effect after <see cref="Destroy"/>.</summary>
    public void ForceDisconnect()
    {
        if (!CancellationToken.IsCancellationRequested)
            client.Disconnect();
    }

    /// <summary>Closes the connection for good, without raising further events.</summary>
    public void Destroy()
    {
        Connected = Failed = Reconnected = Disconnected = UpdateRequired = Maintenance = null;
        Disconnect();
        client.Dispose();
        _cancellation.Cancel();
    }

    /// <summary>Sends a request to the servers.</summary>
    /// <param name="timeout">The timeout in seconds.</param>
    /// <param name="failure">Called with a code and a message, unless <see cref="UpdateRequired"/> or <see cref="Maintenance"/> is raised instead.</param>
    public void Request<TRequest, TResponse>(
        MetagameRoute<TRequest, TResponse> route,
        TRequest message,
        int timeout,
        Action<TResponse> success,
        Action<string, string> failure)
        where TRequest : IMessage<TRequest>, new()
        where TResponse : IMessage<TResponse>, new() =>
        client.Request(route.Name, message, timeout, success, error => OnRequestError(route.Name, error, failure));

    /// <summary>Subscribes to a push message from the servers.</summary>
    public void Subscribe<T>(MetagamePush<T> push, Action<T> action) where T : IMessage<T>, new() => client.OnRoute(push.Name, action);

    public void Unsubscribe<T>(MetagamePush<T> push) where T : IMessage<T>, new() => client.OffRoute(push.Name);

    private void Connect(bool reconnecting)
    {
        client.NetWorkStateChangedEvent -= OnNetworkState;
        client.NetWorkStateChangedEvent += OnNetworkState;
        (_isListening, _isReconnecting) = (true, reconnecting);
        OpenConnection().Detach();
    }

    private async Task OpenConnection()
    {
        Server = null;
        try
        {
            Server = await findServer();
        }
        catch (Exception error)
        {
            // Counts as a failed attempt so that the player can try again after any error.
            _host.Report(error, this);
        }
        if (!_isListening)
            return;
        if (Server == null)
        {
            EndConnection(Failed);
            return;
        }
        Logger.LogInfo(LogTag, $"Will connect to host: {Server.Host}:{Server.Port}");
        client.Connect(Server.Host, Server.Port);
    }

    // HTTPS requests use another port, which may be closed. Any response, even an error, shows that it is open.
    private async Task ProbeWeb()
    {
        await _host.Web.Send(new WebRequest("GET", new Uri(Environments.Env.ConfigUrl)) { Timeout = ProbeTimeout }, CancellationToken);
        EndConnection(null);
    }

    private async Task ReconnectLater(int seconds)
    {
        await _host.Delay(seconds * 1000, CancellationToken);
        Reconnect();
    }

    private void OnNetworkState(QuendaNetWorkState state, NetworkError? error)
    {
        if (!_isListening)
            return;
        switch (state)
        {
            case QuendaNetWorkState.Connected when _onProbed != null:
                _lastError = null;
                Disconnect();
                ProbeWeb().Detach();
                break;
            case QuendaNetWorkState.Connected:
                _lastError = null;
                _hasTriedOnce = true;
                _reconnectRetries = 0;
                _lastMessage = "";
                (_isReconnecting ? Reconnected : Connected)?.Invoke();
                break;
            case QuendaNetWorkState.FailToConnect:
                NotifyPlayer($"No connection to {Server?.Host}:{Server?.Port}. {error?.Description}");
                _lastError = error;
                EndConnection(Failed);
                break;
            // The end of an earlier connection may be reported after the client has started to connect again.
            case QuendaNetWorkState.Disconnected when client.State is not (QuendaClientState.Connected or QuendaClientState.Connecting):
                EndConnection(Disconnected);
                break;
            default:
                Logger.LogWarn(LogTag, $"Unhandled network state change. {state}: {error?.Error}");
                break;
        }
    }

    // Does not repeat the last message because the game keeps trying to connect while the servers are down.
    private void NotifyPlayer(string message)
    {
        if (message != _lastMessage)
            _host.Log.NotifyPlayer(_lastMessage = message);
    }

    private void EndConnection(Action? listeners)
    {
        _isListening = false;
        if (_onProbed is { } onProbed)
        {
            _onProbed = null;
            onProbed();
            return;
        }
        _hasTriedOnce = true;
        listeners?.Invoke();
    }

    private void OnRequestError(string route, QuendaError error, Action<string, string> failure)
    {
        Logger.LogError(LogTag, $"[{route}]\n Code[{error.Code}]: {error.Msg}");
        switch (error.Code)
        {
            case UpdateRequiredCode:
                Disconnect();
                UpdateRequired?.Invoke();
                break;
            case MaintenanceCode:
                Disconnect();
                Maintenance?.Invoke();
                break;
            default:
                failure(error.Code, error.Msg);
                break;
        }
    }
}
