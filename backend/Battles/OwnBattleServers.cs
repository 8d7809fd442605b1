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

/// <summary>A pool of battle servers inside this process; another one begins when a battle finds none.</summary>
internal sealed class OwnBattleServers : IAsyncDisposable
{
    private const int FirstPort = 7788;

    private readonly Lock _lock = new();
    private readonly List<(string Id, EngineHost Host, Task Work)> _servers = [];
    private readonly Dictionary<int, TcpListener> _marks = [];
    private readonly ServerLoop _loop = new();
    private readonly Log _log = new(Console.Out) { Lowest = LogKind.Warning, IsLimited = true };
    private readonly GameData _game;
    private readonly LocalCluster _cluster;
    private readonly ReadyRooms _rooms;
    private readonly int _most;
    private readonly IPAddress _address;
    private int _lastPort = FirstPort - 1;
    private bool _starting;

    /// <param name="most">How many there may be.</param>
    /// <param name="address">Where players reach them.</param>
    public OwnBattleServers(GameData game, LocalCluster cluster, ReadyRooms rooms, int most, IPAddress address)
    {
        (_game, _cluster, _rooms, _most, _address) = (game, cluster, rooms, most, address);
        rooms.Start = AddServer;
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

    /// <summary>Ends idle servers, which wake the machine many times a second, as soon as their last results are booked.</summary>
    public void Rest()
    {
        foreach (var room in _rooms.TakeAll())
        {
            lock (_lock)
            {
                if (_servers.Find(server => server.Id == room.Id).Host is { } host)
                    host.Post(() => host.Find<ServerDelegate>()?.Terminate());
            }
        }
    }

    private bool AddServer()
    {
        lock (_lock)
        {
            if (_starting || _servers.Count >= _most)
                return _starting;
            _starting = true;
            var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = _log });
            var port = TakePort();
            var id = $"battles-{port}";
            _servers.Add((id, host, Guard(host, id, port)));
            return _starting;
        }
    }

    private async Task Guard(EngineHost host, string id, int port)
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
            // Otherwise no other server would be started after one that never got ready.
            lock (_lock)
            {
                _starting = false;
                _servers.RemoveAll(server => server.Id == id);
                if (_marks.Remove(port, out var mark))
                    mark.Dispose();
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
        host.Build("Server", root => root.Add(new ServerDelegate(_game, defines, quenda, new Status(this, new ReadyRooms.Room(id, $":{port}")), () => new UdpTransport(_address))));
        await quenda.Initialize();
        await _loop.Run(host);
        await quenda.Terminate();
        host.Dispose();
    }

    private int TakePort()
    {
        var taken = IPGlobalProperties.GetIPGlobalProperties().GetActiveUdpListeners().Select(static listener => listener.Port).ToHashSet();
        do
            _lastPort++;
        while (taken.Contains(_lastPort) || !TryMark(_lastPort));
        return _lastPort;
    }

    // Reserves a port by listening on it over TCP, which nothing else needs, since the UDP port itself is only open during battles.
    private bool TryMark(int port)
    {
        var mark = new TcpListener(IPAddress.Loopback, port) { ExclusiveAddressUse = true };
        try
        {
            mark.Start();
            _marks[port] = mark;
            return true;
        }
        catch (SocketException)
        {
            mark.Dispose();
            return false;
        }
    }

    private void SetReady(ReadyRooms.Room room)
    {
        _rooms.Add(room);
        lock (_lock)
            _starting = false;
    }

    private sealed class Status(OwnBattleServers servers, ReadyRooms.Room room) : IStatusForwarder
    {
        public void SendReady() => servers.SetReady(room);

        public void SendOccupied() => servers._rooms.Occupy(room.Id);

        public void SendTerminated() => servers._rooms.Remove(room.Id);
    }
}
