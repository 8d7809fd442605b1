using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Scenes;
using Logging;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Game.Presentation;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>A player's connection to the battle server.</summary>
public sealed class NetClient : INetworkClient, ITransportListener
{
    private const string LogTag = "NetClient";

    // Long enough that a short interruption of the connection does not end the battle for the player.
    private const float TimeoutSeconds = 30;

    private readonly EngineHost _host = EngineHost.Current!;
    private readonly ITransport _transport;
    private readonly string _serverName;
    private readonly int _port;
    private readonly Dictionary<string, Spawnable> _spawnables = [];
    private readonly Dictionary<uint, Spawned> _objects = [];
    private readonly Dictionary<ushort, Action<NetworkReader>> _handlers = [];
    private readonly List<NetworkState> _batch = [];
    private readonly NetworkWriter _outbox = new();
    private readonly NetworkReader _reader = new();
    private PredictiveCompression _compression = new();
    private bool _inBatch;
    private bool _shutDown;
    private NetClock? _clock;

    /// <param name="host">The name or address of the server.</param>
    /// <param name="clockTemplate">The template of the clock that the server sends.</param>
    /// <param name="worldFunc">Returns the world that displays the battle. The world starts running when the clock arrives.</param>
    public NetClient(ITransport transport, string host, int port, Template clockTemplate, Func<IPresentationWorld?> worldFunc)
    {
        (_transport, _serverName, _port) = (transport, host, port);
        transport.Listener = this;
        _host.Receiving += Receive;
        _host.Sending += Send;
        RegisterCustomSpawnable(clockTemplate, (_, _) =>
        {
            _clock = _host.Instantiate(clockTemplate).Get<NetClock>()!;
            _clock.PresentationWorld = worldFunc();
            _clock.PingEstimator = () => Ping;
            return _clock.Object;
        });
    }

    public event Action? OnConnected;

    public event Action? OnDisconnected;

    public event Action? OnError;

    /// <summary>The number of bytes received, before decompression.</summary>
    public long ReceivedBytes { get; private set; }

    public INetworkClock? NetworkClock => _clock;

    public bool Connected { get; private set; }

    public int ConnectionId { get; private set; }

    public int? Ping => Connected ? _transport.RoundTrip(ConnectionId) : null;

    public void RegisterSpawnable(Template template) => RegisterCustomSpawnable(template, (_, _) => _host.Instantiate(template));

    public void RegisterCustomSpawnable(Template template, Func<Vector3, string, SceneObject?> spawn, Action<SceneObject>? unspawn = null) =>
        _spawnables[template.NetworkId] = new Spawnable(spawn, unspawn ?? (static target => target.Destroy()));

    public void RegisterCustomHandler(NetworkMessageType type, Action handler) => _handlers[(ushort)type] = _ => handler();

    public void RegisterCustomHandler<T>(NetworkMessageType type, Action<T> handler) where T : INetworkMessage, new() =>
        _handlers[(ushort)type] = reader =>
        {
            var message = new T();
            message.Deserialize(reader);
            handler(message);
        };

    public void UnregisterCustomHandler(NetworkMessageType type) => _handlers.Remove((ushort)type);

    public void Connect(string token = "")
    {
        if (!_shutDown)
            _transport.Connect(_serverName, _port, token);
    }

    public void Disconnect()
    {
        if (!Connected)
            return;
        Send();
        Connected = false;
        _transport.Disconnect(ConnectionId);
    }

    public void Shutdown()
    {
        if (_shutDown)
            return;
        Disconnect();
        _shutDown = true;
        _host.Service<LingeringClose>().Add(_host, _transport, ConnectionId);
        _host.Receiving -= Receive;
        _host.Sending -= Send;
        foreach (var spawned in _objects.Values)
            spawned.State.Object.Destroy();
        _objects.Clear();
    }

    public void Send(NetworkMessageType type, INetworkMessage? message = null)
    {
        if (Connected)
            Frames.Write(_outbox, (ushort)type, message);
    }

    void ITransportListener.OnConnected(int connectionId)
    {
        (Connected, ConnectionId) = (true, connectionId);
        _compression = new PredictiveCompression();
        Logger.LogInfo(LogTag, "Connect.");
        OnConnected?.Invoke();
    }

    void ITransportListener.OnDisconnected(int connectionId)
    {
        Connected = false;
        Logger.LogInfo(LogTag, "Disconnect.");
        OnDisconnected?.Invoke();
    }

    void ITransportListener.OnReceived(int connectionId, ReadOnlySpan<byte> data)
    {
        ReceivedBytes += data.Length;
        var frames = new Frames(_compression.Decompress(data));
        while (Connected && frames.MoveNext())
        {
            try
            {
                _reader.Load(frames.Payload);
                Handle(frames.Type);
            }
            catch (Exception error)
            {
                _host.Report(error, this);
            }
        }
    }

    private void Handle(ushort type)
    {
        switch (type)
        {
            case ControlMessageType.ObjectUpdate:
                // Skips objects that were not created on this client.
                if (_objects.TryGetValue(_reader.ReadPackedUInt32(), out var changed))
                    changed.State.Read(_reader);
                break;
            case ControlMessageType.ObjectSpawn:
                Spawn();
                break;
            case ControlMessageType.ObjectDestroy:
                if (_objects.Remove(_reader.ReadPackedUInt32(), out var gone))
                    gone.Spawnable.UnSpawn(gone.State.Object);
                break;
            case ControlMessageType.SpawnBatch:
                HandleBatchMarker(_reader.ReadPackedUInt32() == 0);
                break;
            case ControlMessageType.Error:
                Logger.LogWarn(LogTag, "Error.");
                OnError?.Invoke();
                break;
            default:
                _handlers.GetValueOrDefault(type)?.Invoke(_reader);
                break;
        }
    }

    private void Spawn()
    {
        var id = _reader.ReadPackedUInt32();
        var asset = Convert.ToHexStringLower(_reader.ReadBytes(16));
        var position = _reader.ReadVector3();
        if (_objects.ContainsKey(id) || !_spawnables.TryGetValue(asset, out var spawnable) || spawnable.Spawn(position, asset) is not { } target)
            return;
        var state = target.Get<NetworkState>()
            ?? throw new InvalidOperationException($"'{target.Name}' has no component that could receive data from the server.");
        state.NetworkId = id;
        target.Position = position;
        _reader.ReadUInt16();
        state.Read(_reader);
        target.Rotation = _reader.ReadQuaternion();
        _objects.Add(id, new Spawned(state, spawnable));
        if (_inBatch)
            _batch.Add(state);
        else
            state.OnClientStart();
    }

    /// <summary>Starts the objects of a batch together at its end so that they can find each other.</summary>
    private void HandleBatchMarker(bool isStart)
    {
        _inBatch = isStart;
        if (isStart)
            return;
        foreach (var state in _batch)
            state.OnClientStart();
        _batch.Clear();
    }

    private void Receive()
    {
        _transport.Update(_host.FrameTime);
        if (!Connected || _transport.SecondsSinceReceived(ConnectionId) < TimeoutSeconds)
            return;
        _transport.Disconnect(ConnectionId);
        ((ITransportListener)this).OnDisconnected(ConnectionId);
    }

    private void Send()
    {
        if (_outbox.Length > 0)
        {
            _transport.Send(ConnectionId, _outbox.Written);
            _outbox.Reset();
        }
        _transport.Flush();
    }

    private sealed record Spawnable(Func<Vector3, string, SceneObject?> Spawn, Action<SceneObject> UnSpawn);

    private sealed record Spawned(NetworkState State, Spawnable Spawnable);
}
