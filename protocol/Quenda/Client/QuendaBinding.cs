using System.Security.Authentication;
using System.Security.Cryptography.X509Certificates;
using Engine;
using Google.Protobuf;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using NQuenda.Protos;

namespace Quenda;

/// <summary>Connects a client and can reconnect it with backoff when the connection is lost.</summary>
/// <param name="time">Measures timeouts and heartbeats.</param>
public sealed class QuendaBinding(TimeProvider? time = null) : IQuendaBinding
{
    private const int MaxBodySize = 4 * 1024 * 1024 - 1024;

    private static readonly int[] RetryDelaysInSeconds = [1, 2, 4, 8, 8];

    private readonly Lock _lock = new();
    private readonly TimeProvider _time = time ?? TimeProvider.System;
    private readonly PinnedKeys _pinnedKeys = new();
    private PendingRequests _requests = null!;
    private WeakReference<IQuendaListener> _listener = null!;
    private bool _usesTls;
    private bool _reconnects;
    private TimeSpan _timeout;
    private string? _authorityFile;
    private Session? _session;
    private QuendaConnection? _connection;
    private bool _disposed;

    public IQuendaQueueDispatcher? QueueDispatcher { get; set; }

    public QuendaClientState State { get; private set; }

    public int Quality => _connection?.RoundTrip ?? 0;

    public ProtobufSerializer.SerializationFormat ClientSerializer { get; private set; } = ProtobufSerializer.SerializationFormat.Protobuf;

    public void CreateClient(bool enableTls, bool enableReconnect, int connTimeout, IQuendaListener listener)
    {
        (_usesTls, _reconnects, _timeout) = (enableTls, enableReconnect, TimeSpan.FromSeconds(connTimeout));
        _listener = new WeakReference<IQuendaListener>(listener);
        _requests = new PendingRequests(_time, id => NotifyListener(target => target.OnRequestError(id, QuendaError.Of(QuendaResult.QcRcTimeout))));
    }

    public void SetCertificateName(string fileName) => SetCertificatePath(Path.Combine(ContentFolder.Path, fileName));

    public void SetCertificatePath(string path) => _authorityFile = path;

    public void AddPinnedPublicKeyFromCertificateString(string certificate)
    {
        if (_pinnedKeys.Add(() => X509Certificate2.CreateFromPem(certificate)) is not QuendaResult.QcRcOk and var result)
            throw new ArgumentException($"AddPineedPublicKeyFromCertificateString: {result}");
    }

    public void AddPinnedPublicKeyFromCertificateFile(string fileName)
    {
        X509Certificate2 Load() => X509CertificateLoader.LoadCertificate(File.ReadAllBytes(Path.Combine(ContentFolder.Path, fileName)));
        if (_pinnedKeys.Add(Load) is not QuendaResult.QcRcOk and var result)
            throw new ArgumentException($"AddPineedPublicKeyFromCertificateFile: {result}");
    }

    public void SkipKeyPinCheck(bool skip) => _pinnedKeys.IsCheckSkipped = skip;

    public void ClearPinnedPublicKeys() => _pinnedKeys.Clear();

    public void Connect(string host, int port, string? handshakeOpts)
    {
        if (!string.IsNullOrEmpty(handshakeOpts) && !IsObject(handshakeOpts))
            throw new ArgumentException("Cannot connect: invalid handshake options json data");
        var address = new QuendaAddress(host, port, handshakeOpts);
        lock (_lock)
        {
            ThrowIfDisposed();
            if (State == QuendaClientState.Connecting && _session!.Address == address)
                return;
            if (State is QuendaClientState.Connecting or QuendaClientState.Connected)
                throw new InvalidOperationException("Error when Connect was called");
            State = QuendaClientState.Connecting;
            var session = _session = new Session(address);
            Task.Run(() => RunSession(session));
        }
    }

    public void Disconnect()
    {
        lock (_lock)
        {
            ThrowIfDisposed();
            if (State == QuendaClientState.Connecting)
            {
                State = QuendaClientState.Inited;
                _session!.Cancel();
            }
            else if (State == QuendaClientState.Connected)
            {
                State = QuendaClientState.Disconnecting;
                _session!.Cancel();
                FailRequests();
                _connection!.Close();
            }
        }
    }

    public void Request(string route, byte[] body, uint reqtId, int timeout, uint repeats = 0)
    {
        var result = Send(route, body, reqtId, timeout, repeats);
        if (result == QuendaResult.QcRcOk)
            return;
        QuendaLog.Write(QuendaLogLevel.Debug, $"request - failed to perform request {result}");
        if (_listener.TryGetTarget(out var listener))
            listener.OnRequestError(reqtId, new QuendaError(result.ToString(), "Failed to send request"));
    }

    public void Notify(string route, byte[] body, int timeout) => Send(route, body, null, timeout);

    public void Dispose()
    {
        if (_disposed)
            return;
        Disconnect();
        _disposed = true;
    }

    private static bool IsObject(string json)
    {
        try
        {
            return JToken.Parse(json) is JObject;
        }
        catch (JsonException)
        {
            return false;
        }
    }

    private void ThrowIfDisposed()
    {
        if (_disposed)
            throw new ObjectDisposedException(nameof(QuendaClient), "invalid client");
    }

    private QuendaResult Send(string route, byte[] body, uint? id, int timeout, uint repeats = 0)
    {
        if (route.Length == 0)
            return QuendaResult.QcRcInvalidRoute;
        if (body.Length > MaxBodySize)
            return QuendaResult.QcRcInvalidArg;
        var message = new Msg
        {
            Id = id ?? 0,
            Route = route,
            Data = ByteString.CopyFrom(body),
            Repeats = repeats,
            Type = id == null ? MsgType.MsgNotify : MsgType.MsgRequest,
        };
        lock (_lock)
        {
            ThrowIfDisposed();
            if (State != QuendaClientState.Connected)
                return QuendaResult.QcRcInvalidState;
            if (id is { } request)
                _requests.Add(request, timeout);
            _connection!.Send(new Frame { Kind = Kind.Message, Msg = message }, timeout);
            return QuendaResult.QcRcOk;
        }
    }

    private async Task RunSession(Session session)
    {
        var (connection, error) = await TryOpenConnection(session);
        while (connection != null)
        {
            using (connection)
            {
                if (!TryActivate(session, connection))
                    return;
                var lost = await Serve(session, connection);
                if (!lost)
                    return;
            }
            foreach (var seconds in RetryDelaysInSeconds)
            {
                await Task.Delay(TimeSpan.FromSeconds(seconds), _time, session.Cancellation);
                (connection, error) = await TryOpenConnection(session);
                if (connection != null)
                    break;
            }
        }
        lock (_lock)
        {
            if (session.Cancellation.IsCancellationRequested)
                return;
            State = QuendaClientState.Inited;
            NotifyListener(QuendaNetWorkState.FailToConnect, error);
        }
    }

    private async Task<(QuendaConnection? Connection, NetworkError? Error)> TryOpenConnection(Session session)
    {
        using var timeout = new CancellationTokenSource(_timeout, _time);
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(timeout.Token, session.Cancellation);
        try
        {
            return (await QuendaConnection.Open(session.Address, _usesTls ? _authorityFile : null, _pinnedKeys, _time, stop.Token), null);
        }
        catch (HandshakeRejectedException rejection)
        {
            return (null, new NetworkError(rejection.Code, rejection.Message));
        }
        catch (OperationCanceledException)
        {
            return (null, new NetworkError(NetworkError.Timeout, "The server is not responding."));
        }
        catch (Exception error)
        {
            var code = error switch
            {
                AuthenticationException => NetworkError.Untrusted,
                FileNotFoundException => NetworkError.NoCertificate,
                _ => NetworkError.Unreachable,
            };
            return (null, new NetworkError(code, error.Message));
        }
    }

    private bool TryActivate(Session session, QuendaConnection connection)
    {
        lock (_lock)
        {
            if (session.Cancellation.IsCancellationRequested)
                return false;
            ClientSerializer = connection.Welcome.Serializer == "json"
                ? ProtobufSerializer.SerializationFormat.Json
                : ProtobufSerializer.SerializationFormat.Protobuf;
            _connection = connection;
            State = QuendaClientState.Connected;
            NotifyListener(QuendaNetWorkState.Connected);
            return true;
        }
    }

    /// <summary>Receives messages until the connection ends. Returns whether to reconnect.</summary>
    private async Task<bool> Serve(Session session, QuendaConnection connection)
    {
        Frame? closeMessage = null;
        NetworkError? loss = null;
        var isInvalid = false;
        try
        {
            closeMessage = await connection.Receive(Handle);
        }
        catch (Exception error)
        {
            isInvalid = error is InvalidDataException or InvalidProtocolBufferException;
            loss = new NetworkError(NetworkError.Unreachable, error.Message);
        }
        lock (_lock)
        {
            // Changes the state before notifying the listener, which may check it.
            if (session.Cancellation.IsCancellationRequested)
            {
                if (_session == session)
                    State = QuendaClientState.Inited;
                NotifyListener(QuendaNetWorkState.Disconnected);
                return false;
            }
            var reconnects = _reconnects && closeMessage?.Kind != Kind.Kick;
            State = reconnects ? QuendaClientState.Connecting : QuendaClientState.Inited;
            FailRequests();
            if (closeMessage?.Kind == Kind.Kick)
                NotifyListener(QuendaNetWorkState.Kicked);
            if (isInvalid)
                NotifyListener(QuendaNetWorkState.Error, loss);
            NotifyListener(QuendaNetWorkState.Disconnected, loss);
            return reconnects;
        }
    }

    private void Handle(Frame frame)
    {
        if (frame.Msg is not { } message)
            return;
        var (id, body) = ((uint)message.Id, message.Data.ToByteArray());
        if (message.Type == MsgType.MsgPush)
        {
            NotifyListener(listener => listener.OnUserDefinedPush(message.Route, body));
        }
        else if (_requests.TryRemove(id))
        {
            if (frame.Kind == Kind.Failure)
                NotifyListener(listener => listener.OnRequestError(id, QuendaError.Read(body, ClientSerializer)));
            else
                NotifyListener(listener => listener.OnRequestResponse(id, body));
        }
    }

    private void FailRequests()
    {
        foreach (var id in _requests.RemoveAll())
            NotifyListener(listener => listener.OnRequestError(id, QuendaError.Of(QuendaResult.QcRcReset)));
    }

    private void NotifyListener(QuendaNetWorkState state, NetworkError? error = null)
    {
        QuendaLog.Write(error == null ? QuendaLogLevel.Debug : QuendaLogLevel.Warn, $"OnEvent - {state} {error?.Error} {error?.Description}".TrimEnd());
        NotifyListener(listener => listener.OnNetworkEvent(state, error));
    }

    private void NotifyListener(Action<IQuendaListener> notify) => QueueDispatcher!.Dispatch(() =>
    {
        if (!_disposed && _listener.TryGetTarget(out var listener))
            notify(listener);
    });

    /// <summary>A session of the client, from the call to Connect until it disconnects. It may use several connections.</summary>
    private sealed class Session(QuendaAddress address)
    {
        private readonly CancellationTokenSource _cancellation = new();

        public QuendaAddress Address => address;

        public CancellationToken Cancellation => _cancellation.Token;

        public void Cancel() => _cancellation.Cancel();
    }
}
