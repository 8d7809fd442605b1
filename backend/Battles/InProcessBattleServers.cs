using System.Globalization;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using Engine;
using Logging;
using NQuenda;
using Taloran.Server;
using Taloran.Server.Matchmaker;
using Taloran.Server.Quenda;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Backend.Battles;

/// <summary>Runs battle servers in this process. Starts another one when no server is free for a battle.</summary>
internal sealed class InProcessBattleServers : IAsyncDisposable
{
    private const int FirstPort = 7788;

    private readonly Lock _lock = new();
    private readonly List<(string Id, EngineHost Host, Task Work)> _servers = [];
    private readonly Dictionary<int, TcpListener> _portReservations = [];
    private readonly ServerLoop _loop = new();
    private readonly Log _log = new(Console.Out) { MinKind = LogKind.Warning, IsLimited = true };
    private readonly GameData _game;
    private readonly LocalCluster _cluster;
    private readonly BattleServerPool _pool;
    private readonly int _maxServers;
    private readonly IPAddress _address;
    private int _lastPort = FirstPort - 1;
    private bool _isStarting;

    /// <param name="maxServers">How many servers can run at the same time. Each runs one battle at a time.</param>
    /// <param name="address">The IP address for the servers to listen on.</param>
    public InProcessBattleServers(GameData game, LocalCluster cluster, BattleServerPool pool, int maxServers, IPAddress address)
    {
        (_game, _cluster, _pool, _maxServers, _address) = (game, cluster, pool, maxServers, address);
        pool.StartServer = AddServer;
    }

    public async ValueTask DisposeAsync()
    {
        (string Id, EngineHost Host, Task Work)[] servers;
        lock (_lock)
            servers = [.. _servers];
        foreach (var (_, host, _) in servers)
            host.Post(host.Application.Quit);
        await Task.WhenAll(servers.Select(static server => server.Work));
    }

    /// <summary>Stops idle servers once their last results are delivered. Even idle servers wake the processor many times per second.</summary>
    public void StopIdleServers()
    {
        foreach (var idleServer in _pool.RemoveAll())
        {
            lock (_lock)
            {
                if (_servers.Find(server => server.Id == idleServer.Id).Host is { } host)
                    host.Post(() => host.Find<ServerDelegate>()?.Terminate());
            }
        }
    }

    private bool AddServer()
    {
        lock (_lock)
        {
            if (_isStarting || _servers.Count >= _maxServers)
                return _isStarting;
            _isStarting = true;
            var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = _log });
            var port = ReservePort();
            var id = $"battles-{port}";
            _servers.Add((id, host, RunAndCleanUp(host, id, port)));
            return _isStarting;
        }
    }

    private async Task RunAndCleanUp(EngineHost host, string id, int port)
    {
        try
        {
            await Run(host, id, port);
        }
        catch (Exception error)
        {
            host.Report(error, id);
        }
        finally
        {
            // Resets the flag even if the server never became ready. Otherwise, no other server could start.
            lock (_lock)
            {
                _isStarting = false;
                _servers.RemoveAll(server => server.Id == id);
                if (_portReservations.Remove(port, out var reservation))
                    reservation.Dispose();
                _lastPort = Math.Min(_lastPort, port - 1);
            }
        }
    }

    private async Task Run(EngineHost host, string id, int port)
    {
        var defines = new Defines(variable => variable switch
        {
            "SERVER_ID" => id,
            "STACK" => null,
            "ROOM_PORT" => port.ToString(CultureInfo.InvariantCulture),
            _ => Environment.GetEnvironmentVariable(variable),
        });
        var quenda = new QuendaServer(defines, _cluster.CreateMember("metagame"));
        var status = new Status(this, new BattleServerPool.Server(id, $":{port}"));
        host.Build("Server", root => root.Add(new ServerDelegate(_game, defines, quenda, status, () => new UdpTransport(_address))));
        await quenda.Initialize();
        await _loop.Run(host);
        await quenda.Terminate();
        host.Dispose();
    }

    private int ReservePort()
    {
        var taken = IPGlobalProperties.GetIPGlobalProperties().GetActiveUdpListeners().Select(static listener => listener.Port).ToHashSet();
        do
            _lastPort++;
        while (taken.Contains(_lastPort) || !TryReservePort(_lastPort));
        return _lastPort;
    }

    // Reserves a UDP port by listening on the TCP port with the same number. The UDP port itself is only open during battles.
    private bool TryReservePort(int port)
    {
        var reservation = new TcpListener(IPAddress.Loopback, port) { ExclusiveAddressUse = true };
        try
        {
            reservation.Start();
            _portReservations[port] = reservation;
            return true;
        }
        catch (SocketException)
        {
            reservation.Dispose();
            return false;
        }
    }

    private void SetReady(BattleServerPool.Server server)
    {
        _pool.AddReady(server);
        lock (_lock)
            _isStarting = false;
    }

    private sealed class Status(InProcessBattleServers servers, BattleServerPool.Server server) : IStatusForwarder
    {
        public void SendReady() => servers.SetReady(server);

        public void SendOccupied() => servers._pool.MarkOccupied(server.Id);

        public void SendTerminated() => servers._pool.Remove(server.Id);
    }
}
