using Engine;
using Logging;
using Taloran.Networking.Messages;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Benchmarks.Battles;

/// <summary>A battle between bots on a server. Any client can watch it by sending the name of a team as its token.</summary>
internal sealed class HostedBattle : IDisposable
{
    private const int MemoryPort = 7788;

    /// <param name="transport">The transport to the players.</param>
    /// <param name="errors">Receives all errors.</param>
    public HostedBattle(GameData game, string map, int seed, ComputerPlayer home, ComputerPlayer visitor, ITransport transport, List<Exception> errors)
    {
        Host = CreateHost(Clock.TickSize, errors);
        Host.Seed(seed);
        using var hostScope = Host.Enter();
        var data = game.MatchDataset.PracticeMatch;
        Match = new Match(
            data, game.MapDataset.Find(map), DateTime.UnixEpoch,
            new Player(Team.Home, data.Bot, home.CreateProfile(game)), new Player(Team.Visitor, data.Bot, visitor.CreateProfile(game)));
        Server = new NetServer(transport, transport is UdpTransport ? 0 : MemoryPort, game.NetworkClockPrefab);
        Room = new RoomFactory(game).CreateRemoteRoom(Server, enableCheats: false);
        Room.OnFinished += winner => (Finished, Winner) = (true, winner);
        Server.RegisterCustomHandler<JoinMessage>(NetworkMessageType.Join, OnJoin);
        Server.Start();
        Port = transport is UdpTransport udp ? udp.Port : MemoryPort;
    }

    public EngineHost Host { get; }

    public Match Match { get; }

    public NetServer Server { get; }

    public IRoom Room { get; }

    public int Port { get; }

    public bool Finished { get; private set; }

    public Team Winner { get; private set; }

    public static EngineHost CreateHost(float stepLength, List<Exception> errors)
    {
        var host = new EngineHost(new HostSettings { StepLength = stepLength, Log = new Log(null) { MinKind = LogKind.Warning } });
        host.Log.Received += entry => errors.AddRange(entry.Error is { } error ? [error] : []);
        return host;
    }

    public void Start()
    {
        using var hostScope = Host.Enter();
        Room.Start(Match);
        Server.SendToAll(NetworkMessageType.Start, CreateStartMessage());
    }

    public void Dispose()
    {
        using (Host.Enter())
            Server.Stop();
        Host.Dispose();
    }

    private static StartMessage CreateStartMessage() => new() { SimulationVersion = "1", MatchId = "battle" };

    private void OnJoin(INetworkConnection connection, JoinMessage message)
    {
        try
        {
            connection.Bind(Enum.Parse<Team>(message.MatchToken!));
        }
        catch (Exception)
        {
            connection.Send(NetworkMessageType.Error, new ErrorMessage());
            return;
        }
        if (Room.Simulation.Clock.Running)
            connection.Send(NetworkMessageType.Start, CreateStartMessage());
    }
}
