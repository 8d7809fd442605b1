using System.Net;

namespace Taloran.Shared.Game.Networking.Transport;

/// <summary>
/// Simulates a network within the process, with latency, jitter and packet loss. A lost datagram is sent again, which delays it
/// and all later ones. In the end, everything arrives in order.
/// </summary>
/// <param name="latency">The latency in one direction, in seconds.</param>
/// <param name="jitter">The maximum difference between the latency of a datagram and the average, in seconds.</param>
/// <param name="loss">The fraction of datagrams that are lost and have to be sent again.</param>
/// <param name="seed">The seed for the random delays, which makes them repeatable.</param>
public sealed class MemoryNetwork(float latency = 0, float jitter = 0, float loss = 0, int seed = 0)
{
    private const int MaxWaitingPackets = 350;

    private readonly Random _random = new(seed);
    private readonly Dictionary<int, Endpoint> _servers = [];
    private double _now;
    private int _endpointCount;

    /// <summary>Creates the transport for one client or server.</summary>
    public ITransport CreateTransport() => new Endpoint(this);

    private double Delay()
    {
        var delay = latency + (2 * _random.NextDouble() - 1) * jitter;
        while (_random.NextDouble() < loss)
            delay += 2 * latency;
        return Math.Max(0, delay);
    }

    private enum Kind
    {
        Connect,
        Data,
        Disconnect,
    }

    /// <summary>One direction of a connection.</summary>
    private sealed class Link(MemoryNetwork network)
    {
        private readonly Queue<(double Due, Kind Kind, byte[] Data)> _packets = new();
        private double _lastDue;

        public int Waiting => _packets.Count;

        public void Send(double now, Kind kind, ReadOnlySpan<byte> data)
        {
            _lastDue = Math.Max(_lastDue, now + network.Delay());
            _packets.Enqueue((_lastDue, kind, data.ToArray()));
        }

        public bool TryReceive(double now, out Kind kind, out byte[] data)
        {
            (kind, data) = (default, []);
            if (!_packets.TryPeek(out var next) || next.Due > now)
                return false;
            (_, kind, data) = _packets.Dequeue();
            return true;
        }
    }

    private sealed record Connection(Endpoint Other, Link In, Link Out, string Token = "")
    {
        public bool Open { get; set; }
    }

    private sealed class Endpoint(MemoryNetwork network) : ITransport
    {
        private readonly Dictionary<int, Connection> _connections = [];
        private readonly IPAddress _address = new(++network._endpointCount);
        private int _lastConnection = -1;
        private int _maxConnections;
        private int? _port;

        // Endpoints that join later start at the current time of the network.
        private double _now = network._now;

        public ITransportListener Listener { private get; set; } = null!;

        public bool Listen(int port, int maxConnections)
        {
            (_port, _maxConnections) = (port, maxConnections);
            return network._servers.TryAdd(port, this);
        }

        public void Connect(string host, int port, string token = "")
        {
            var (outgoing, incoming) = (new Link(network), new Link(network));
            var server = network._servers.GetValueOrDefault(port);
            _connections.Add(++_lastConnection, new Connection(server ?? this, incoming, outgoing));
            if (server == null || !server.Listener.Admits(token, server._connections.Count >= server._maxConnections))
            {
                incoming.Send(_now, Kind.Disconnect, []);
                return;
            }
            server._connections.Add(++server._lastConnection, new Connection(this, outgoing, incoming, token));
            outgoing.Send(_now, Kind.Connect, []);
            incoming.Send(_now, Kind.Connect, []);
        }

        public void Update(float seconds)
        {
            _now += seconds;
            network._now = Math.Max(network._now, _now);
            foreach (var (connectionId, connection) in _connections.ToArray())
            {
                while (_connections.ContainsKey(connectionId) && connection.In.TryReceive(_now, out var kind, out var data))
                    Receive(connectionId, connection, kind, data);
            }
        }

        public void Flush()
        {
        }

        public bool Send(int connectionId, ReadOnlySpan<byte> data)
        {
            if (!_connections.TryGetValue(connectionId, out var connection) || !connection.Open || connection.Out.Waiting > MaxWaitingPackets)
                return false;
            connection.Out.Send(_now, Kind.Data, data);
            return true;
        }

        public void Disconnect(int connectionId)
        {
            if (_connections.Remove(connectionId, out var connection))
                connection.Out.Send(_now, Kind.Disconnect, []);
        }

        public void Stop()
        {
            foreach (var connectionId in _connections.Keys.ToArray())
                Disconnect(connectionId);
            if (_port is { } port)
                network._servers.Remove(port);
        }

        public int? RoundTrip(int connectionId) =>
            _connections.TryGetValue(connectionId, out var connection) && connection.Open ? (int)((network.Delay() + network.Delay()) * 1000) : null;

        public IPAddress Address(int connectionId) => _connections.TryGetValue(connectionId, out var connection) ? connection.Other._address : IPAddress.None;

        public string Token(int connectionId) => _connections.GetValueOrDefault(connectionId)?.Token ?? "";

        public float SecondsSinceReceived(int connectionId) =>
            _connections.TryGetValue(connectionId, out var connection) ? (float)(_now - connection.Other._now) : float.PositiveInfinity;

        private void Receive(int connectionId, Connection connection, Kind kind, byte[] data)
        {
            switch (kind)
            {
                case Kind.Connect:
                    connection.Open = true;
                    Listener.OnConnected(connectionId);
                    break;
                case Kind.Data:
                    Listener.OnReceived(connectionId, data);
                    break;
                case Kind.Disconnect:
                    _connections.Remove(connectionId);
                    Listener.OnDisconnected(connectionId);
                    break;
            }
        }
    }
}
