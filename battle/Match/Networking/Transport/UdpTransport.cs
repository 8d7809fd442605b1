using System.Net;
using System.Net.Sockets;
using LiteNetLib;
using Logging;

namespace Taloran.Shared.Game.Networking.Transport;

/// <summary>Carries data over UDP, which it makes reliable. It runs in the time of its owner and needs no thread.</summary>
public sealed class UdpTransport : ITransport, ILiteNetEventListener
{
    private const string Key = "taloran";
    private const int DisconnectMilliseconds = 10_000;

    // Each ping and each answer is a datagram of its own. The first ones tell how soon to repeat what gets lost.
    private const int FirstPingMilliseconds = 100;
    private const int PingMilliseconds = 500;

    // The share of a round trip after which data counts as lost. What is confirmed in time has been by then, for both ends
    // only look from frame to frame; and sending something twice for nothing costs less than waiting for it.
    private const float Patience = 0.9f;

    // IPv6 promises to carry datagrams of this size whole (its smallest MTU), so none is fragmented.
    private const int LargestDatagram = 1232;

    // Half a second each.
    private const int MaxConnectAttempts = 5;
    private const int MaxPacketsAtOnce = 10_000;
    private const int MaxFragments = 200;

    // At ten portions a second this is a player who has taken nothing for longer than any connection lasts.
    private const int MaxWaitingPackets = 2_000;
    private const float LongestFarewell = 2;

    private readonly LiteNetManager _manager;
    private readonly List<Line> _leaving = [];
    private Task<IPAddress[]>? _search;
    private int _maxConnections;
    private int _port;
    private float _sinceFlush;

    static UdpTransport() => NetDebug.Logger = new Diary();

    public UdpTransport()
    {
        _manager = new LiteNetManager(this, null)
        {
            DisconnectTimeout = DisconnectMilliseconds,
            PingInterval = FirstPingMilliseconds,
            MtuOverride = LargestDatagram,
            MaxConnectAttempts = MaxConnectAttempts,
            MaxPacketPerManualReceive = MaxPacketsAtOnce,
            MaxFragmentsCount = MaxFragments,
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
        return port is >= IPEndPoint.MinPort and <= IPEndPoint.MaxPort && _manager.StartInManualMode(port);
    }

    public void Connect(string host, int port)
    {
        _port = port;
        // Asking the network for a name may take seconds, for which nobody here can wait.
        _search = host == "localhost" ? Task.FromResult<IPAddress[]>([IPAddress.Loopback]) : Task.Run(() => Dns.GetHostAddresses(host, AddressFamily.InterNetwork));
    }

    public void Update(float seconds)
    {
        if (_search is { IsCompleted: true })
            Knock();
        _sinceFlush += seconds;
        if (_manager.IsRunning)
            _manager.PollEvents();
    }

    public void Flush()
    {
        var seconds = _sinceFlush;
        _sinceFlush = 0;
        if (!_manager.IsRunning)
            return;
        _manager.ManualUpdate(seconds * 1000);
        for (var i = _leaving.Count - 1; i >= 0; i--)
        {
            if (_leaving[i].CanLeave(seconds))
                _leaving[i].Peer.Disconnect();
        }
    }

    public bool Send(int connection, ReadOnlySpan<byte> data)
    {
        if (Find(connection) is not { } line || line.Peer.GetPacketsCountInReliableQueue(ordered: true) > MaxWaitingPackets)
            return false;
        line.Undelivered++;
        line.Peer.SendWithDeliveryEvent(data, DeliveryMethod.ReliableOrdered, line);
        return true;
    }

    public void Disconnect(int connection)
    {
        if (Find(connection) is not { Leaving: false } line)
            return;
        line.Leaving = true;
        _leaving.Add(line);
    }

    public void Stop() => _manager.Stop();

    public int? RoundTrip(int connection) => Find(connection)?.RoundTrip;

    public IPAddress Address(int connection) => Find(connection)?.Peer.Address ?? IPAddress.None;

    public float Silence(int connection) => Find(connection)?.Peer.TimeSinceLastPacket / 1000 ?? float.PositiveInfinity;

    void ILiteNetEventListener.OnConnectionRequest(LiteConnectionRequest request)
    {
        if (_manager.ConnectedPeersCount - _leaving.Count < _maxConnections || Listener.MakeRoom(request.RemoteEndPoint.Address))
            request.AcceptIfKey(Key);
        else
            request.RejectForce();
    }

    void ILiteNetEventListener.OnPeerConnected(LiteNetPeer peer)
    {
        // The library's own mean takes each lost ping for an endless way.
        peer.ResendRttMultiplier = 0;
        peer.Tag = new Line(peer);
        Listener.OnConnected(peer.Id);
    }

    void ILiteNetEventListener.OnPeerDisconnected(LiteNetPeer peer, DisconnectInfo disconnectInfo)
    {
        if (peer.Tag is Line { Leaving: true } line)
            _leaving.Remove(line);
        else
            Listener.OnDisconnected(peer.Id);
    }

    void ILiteNetEventListener.OnNetworkReceive(LiteNetPeer peer, NetPacketReader reader, DeliveryMethod deliveryMethod)
    {
        if (peer.Tag is Line { Leaving: false })
            Listener.OnReceived(peer.Id, reader.GetRemainingBytesSpan());
    }

    void ILiteNetEventListener.OnMessageDelivered(LiteNetPeer peer, object userData) => ((Line)userData).Undelivered--;

    void ILiteNetEventListener.OnNetworkError(IPEndPoint endPoint, SocketError socketError)
    {
    }

    void ILiteNetEventListener.OnNetworkReceiveUnconnected(IPEndPoint remoteEndPoint, NetPacketReader reader, UnconnectedMessageType messageType)
    {
    }

    void ILiteNetEventListener.OnNetworkLatencyUpdate(LiteNetPeer peer, int latency)
    {
        _manager.PingInterval = PingMilliseconds;
        if (peer.Tag is Line line)
            peer.ResendFixedDelay = line.Measure(2 * latency) * Patience;
    }

    void ILiteNetEventListener.OnPeerAddressChanged(LiteNetPeer peer, IPEndPoint previousAddress)
    {
    }

    private void Knock()
    {
        var found = _search!.IsCompletedSuccessfully ? _search.Result.FirstOrDefault() : null;
        _search = null;
        if (found == null || _port is <= 0 or > IPEndPoint.MaxPort || (!_manager.IsRunning && !_manager.StartInManualMode(0)))
            Listener.OnDisconnected(0);
        else
            _manager.Connect(new IPEndPoint(found, _port), Key);
    }

    private Line? Find(int connection) =>
        _manager.TryGetPeerById(connection, out var peer) && peer.ConnectionState == ConnectionState.Connected ? peer.Tag as Line : null;

    private sealed class Line(LiteNetPeer peer)
    {
        private const float NewestShare = 0.25f;

        private float _patience = LongestFarewell;
        private float? _roundTrip;

        public LiteNetPeer Peer => peer;

        /// <summary>The milliseconds to the other end and back, or null before the first answer.</summary>
        public int? RoundTrip => (int?)_roundTrip;

        /// <summary>How many portions the other end has not confirmed.</summary>
        public int Undelivered { get; set; }

        /// <summary>Whether this end has said its last word.</summary>
        public bool Leaving { get; set; }

        /// <summary>Takes a new measurement of the round trip, and gives the mean.</summary>
        public float Measure(float milliseconds)
        {
            var mean = _roundTrip is { } former ? former + (milliseconds - former) * NewestShare : milliseconds;
            _roundTrip = mean;
            return mean;
        }

        public bool CanLeave(float seconds) => Undelivered == 0 || (_patience -= seconds) <= 0;
    }

    /// <summary>Takes what the library has to say: strangers could fill the console with it.</summary>
    private sealed class Diary : INetLogger
    {
        public void WriteNet(NetLogLevel level, string str, params object[] args) =>
            Logger.LogDebug(nameof(UdpTransport), args.Length == 0 ? str : string.Format(str, args));
    }
}
