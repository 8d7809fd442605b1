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

/// <summary>This game's own connection to its servers. It tells when it is lost, and leaves it to others whether to connect again.</summary>
/// <param name="findServer">Tells before each attempt where the servers are; null when there are none.</param>
/// <param name="client">Carries the messages; it belongs to this connection from now on.</param>
/// <param name="getAdvice">Tells what players can do when a connection fails, or when there is one and no more; null for servers that the game looks after itself.</param>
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

    /// <summary>Raised when a connection could not be made.</summary>
    public event Action? Failed;

    public event Action? Reconnected;

    /// <summary>Raised when a connection was lost, but not after <see cref="Disconnect"/>.</summary>
    public event Action? Disconnected;

    /// <summary>Raised when the servers want a newer game; the connection has ended then.</summary>
    public event Action? UpdateRequired;

    /// <summary>Raised when the servers are being worked on; the connection has ended then.</summary>
    public event Action? Maintenance;

    public bool IsConnected => client.State == QuendaClientState.Connected;

    /// <summary>The servers to which this connection leads, once they are found.</summary>
    public ServerAddress? Server { get; private set; }

    /// <summary>The name or address by which this device comes to the servers.</summary>
    public string Host => Server?.Host ?? "";

    /// <summary>What the player can do about what lies between the game and its servers, if anything.</summary>
    public string? Advice => getAdvice?.Invoke(_lastError);

    /// <summary>Cancelled when the connection is given up for good.</summary>
    public CancellationToken CancellationToken => _cancellation.Token;

    public void Connect() => Connect(reconnecting: false);

    /// <summary>Only looks whether there is a way to servers that the player has named. If there is none, <see cref="Advice"/> tells what to do.</summary>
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

    /// <summary>Connects again; nothing happens before the end of the last attempt or connection has been told.</summary>
    public void Reconnect()
    {
        // Waits for the end of the old connection, whose events would be taken for those of the new one.
        if (_hasTriedOnce && !_isListening)
            Connect(reconnecting: true);
    }

    /// <summary>Reconnects with exponential backoff.</summary>
    /// <param name="maxRetriesExceeded">Called instead when there were more attempts than this.</param>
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

    /// <summary>Ends the connection without an event.</summary>
    public void Disconnect()
    {
        _isListening = false;
        client.Disconnect();
    }

    /// <summary>Ends the connection as if it were lost, unless it was given up for good.</summary>
    public void ForceDisconnect()
    {
        if (!CancellationToken.IsCancellationRequested)
            client.Disconnect();
    }

    /// <summary>Ends the connection for good, without further events.</summary>
    public void Destroy()
    {
        Connected = Failed = Reconnected = Disconnected = UpdateRequired = Maintenance = null;
        Disconnect();
        client.Dispose();
        _cancellation.Cancel();
    }

    /// <summary>Asks the servers something.</summary>
    /// <param name="timeout">The seconds that the answer may take.</param>
    /// <param name="failure">Called with a code and a message, unless the servers want no requests at all.</param>
    public void Request<TRequest, TResponse>(MetagameRoute<TRequest, TResponse> route, TRequest message, int timeout, Action<TResponse> success, Action<string, string> failure)
        where TRequest : IMessage<TRequest>, new()
        where TResponse : IMessage<TResponse>, new() =>
        client.Request(route.Name, message, timeout, success, error => OnRequestError(route.Name, error, failure));

    /// <summary>Listens to what the servers say unasked.</summary>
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
            // The player can try again, whatever it was.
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

    // Any answer will do: what is asked over HTTPS goes to another port, which may be closed.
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
            // Ignores the end of an earlier connection.
            case QuendaNetWorkState.Disconnected when client.State is not (QuendaClientState.Connected or QuendaClientState.Connecting):
                EndConnection(Disconnected);
                break;
            default:
                Logger.LogWarn(LogTag, $"Unhandled network state change. {state}: {error?.Error}");
                break;
        }
    }

    // Once, as attempts go on for as long as the servers are away.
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
