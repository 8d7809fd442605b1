using System.Net;
using System.Net.Sockets;
using LiteNetLib;

namespace Taloran.Shared.Game.Networking.Transport;

/// <summary>Carries data over UDP, which it makes reliable. It runs in the time of its owner and needs no thread.</summary>
public sealed class UdpTransport : ITransport, ILiteNetEventListener
{
    private const string Key = "taloran";
    private const int DisconnectMilliseconds = 10_000;

    // At ten portions a second this is a player who has taken nothing for longer than any connection lasts.
    private const int MaxWaitingPackets = 2_000;

    private readonly LiteNetManager _manager;
    private int _maxConnections;

    public UdpTransport()
    {
        _manager = new LiteNetManager(this, null)
        {
            DisconnectTimeout = DisconnectMilliseconds,
            AutoRecycle = true,
            IPv6Enabled = false,
            ReuseAddress = false,
        };
    }

    public ITransportListener Listener { private get; set; } = null!;

    /// <summary>The port that is listened on, also when it was left to the system.</summary>
    public int Port => _manager.LocalPort;

    public bool Listen(int port, int maxConnections)
    {
        _maxConnections = maxConnections;
        return _manager.StartInManualMode(port);
    }

    public void Connect(string host, int port)
    {
        if (!_manager.IsRunning && !_manager.StartInManualMode(0))
        {
            Listener.OnDisconnected(0);
            return;
        }
        try
        {
            _manager.Connect(host, port, Key);
        }
        catch (SocketException)
        {
            Listener.OnDisconnected(0);
        }
    }

    public void Update(float seconds)
    {
        if (!_manager.IsRunning)
            return;
        _manager.PollEvents();
        _manager.ManualUpdate(seconds * 1000);
    }

    public bool Send(int connection, ReadOnlySpan<byte> data)
    {
        if (Find(connection) is not { } peer || peer.GetPacketsCountInReliableQueue(ordered: true) > MaxWaitingPackets)
            return false;
        peer.Send(data, DeliveryMethod.ReliableOrdered);
        return true;
    }

    public void Disconnect(int connection)
    {
        if (Find(connection) is not { } peer)
            return;
        peer.Tag = this;
        peer.Disconnect();
    }

    public void Stop() => _manager.Stop();

    public int? RoundTrip(int connection) => Find(connection)?.RoundTripTime;

    void ILiteNetEventListener.OnConnectionRequest(LiteConnectionRequest request)
    {
        if (_manager.ConnectedPeersCount < _maxConnections)
            request.AcceptIfKey(Key);
        else
            request.Reject();
    }

    void ILiteNetEventListener.OnPeerConnected(LiteNetPeer peer) => Listener.OnConnected(peer.Id);

    void ILiteNetEventListener.OnPeerDisconnected(LiteNetPeer peer, DisconnectInfo disconnectInfo)
    {
        // Marked by those who ended the connection themselves.
        if (peer.Tag == null)
            Listener.OnDisconnected(peer.Id);
    }

    void ILiteNetEventListener.OnNetworkReceive(LiteNetPeer peer, NetPacketReader reader, DeliveryMethod deliveryMethod)
    {
        if (peer.Tag == null)
            Listener.OnReceived(peer.Id, reader.GetRemainingBytesSpan());
    }

    void ILiteNetEventListener.OnNetworkError(IPEndPoint endPoint, SocketError socketError)
    {
    }

    void ILiteNetEventListener.OnNetworkReceiveUnconnected(IPEndPoint remoteEndPoint, NetPacketReader reader, UnconnectedMessageType messageType)
    {
    }

    void ILiteNetEventListener.OnNetworkLatencyUpdate(LiteNetPeer peer, int latency)
    {
    }

    void ILiteNetEventListener.OnPeerAddressChanged(LiteNetPeer peer, IPEndPoint previousAddress)
    {
    }

    void ILiteNetEventListener.OnMessageDelivered(LiteNetPeer peer, object userData)
    {
    }

    private LiteNetPeer? Find(int connection) =>
        _manager.TryGetPeerById(connection, out var peer) && peer.ConnectionState == ConnectionState.Connected ? peer : null;
}
