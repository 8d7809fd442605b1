using System.Text;
using Engine;
using Engine.Content;
using Engine.Scenes;
using Taloran.Shared.Game.Binders;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Presentation.Visibility;
using Taloran.Shared.Util;

namespace Taloran.Benchmarks.Battles;

/// <summary>
/// A battle between bots on a server, together with the clients of both players, all in one process. Each tick advances the server
/// and both clients by the same time.
/// </summary>
internal sealed class NetworkBattle : IDisposable
{
    private readonly GameData _game;
    private readonly Func<ITransport> _createTransport;
    private readonly HostedBattle _hosted;
    private readonly int _port;

    /// <param name="reroute">Returns the port to which clients connect, given the server's port. Null if they connect
    /// directly.</param>
    public NetworkBattle(
        GameData game, string map, int seed, ComputerPlayer home, ComputerPlayer visitor, Func<ITransport> createTransport, Func<int, int>? reroute = null)
    {
        (_game, _createTransport) = (game, createTransport);
        _hosted = new HostedBattle(game, map, seed, home, visitor, createTransport(), Errors);
        Events = new BattleEvents(State);
        _port = reroute?.Invoke(_hosted.Port) ?? _hosted.Port;
        Players = [Join(Team.Home), Join(Team.Visitor)];
    }

    public EngineHost Host => _hosted.Host;

    public Match Match => _hosted.Match;

    public NetServer Server => _hosted.Server;

    public IRoom Room => _hosted.Room;

    public State State => Room.Simulation.State;

    /// <summary>The events on the server.</summary>
    public BattleEvents Events { get; }

    public List<RemotePlayer> Players { get; }

    public bool Finished => _hosted.Finished;

    public Team Winner => _hosted.Winner;

    /// <summary>The errors on the server and both clients.</summary>
    public List<Exception> Errors { get; } = [];

    /// <summary>Loads the data of battles, with minimal templates for the players' clients.</summary>
    public static GameData Load()
    {
        var folders = new[] { "data", "templates" }.Select(static kind => System.IO.Path.Combine(ContentFolder.Path, kind, "battle"));
        var texts = folders
            .SelectMany(static folder => System.IO.Directory.GetFiles(folder, "*", System.IO.SearchOption.AllDirectories))
            .Select(System.IO.File.ReadAllText)
            .ToList();
        var shown = new StringBuilder("<Templates><Template name='PresentationWorld'><PlainWorld /><PresentationClock /><VisibilityController /></Template>");
        var kinds = typeof(Entity).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(Entity)) && !type.IsAbstract).ToArray();
        foreach (var prefab in GameData.Of(ContentLibrary.Parse([.. texts], typeof(Entity).Assembly)).EntityDataset.Select(static data => data.Prefab!))
        {
            var kind = kinds.First(type => (bool)typeof(Template).GetMethod(nameof(Template.Has))!.MakeGenericMethod(type).Invoke(prefab, null)!);
            shown.Append($"<Template name='{prefab.Name}Presentation'><{kind.Name} /></Template>");
        }
        return GameData.Of(ContentLibrary.Parse([.. texts, $"{shown}</Templates>"], typeof(Entity).Assembly, typeof(PlainWorld).Assembly));
    }

    /// <summary>Starts a client for a player, even if the player has already joined with another one.</summary>
    public RemotePlayer Join(Team team) => new(HostedBattle.CreateHost(1f / 60, Errors), _game, Match, team, team.ToString(), _createTransport(), _port);

    /// <summary>Waits until both players are connected, then starts the battle.</summary>
    public NetworkBattle Start()
    {
        for (var ticks = 0; Players.Any(static player => player.Client.NetworkClock == null); ticks++)
        {
            if (ticks > 100)
                throw new TimeoutException("The players didn't join the battle.");
            Tick();
        }
        _hosted.Start();
        return this;
    }

    public void Tick()
    {
        Host.Advance(Clock.TickSize);
        foreach (var player in Players)
            player.Tick();
    }

    public void Dispose()
    {
        foreach (var player in Players)
            player.Dispose();
        _hosted.Dispose();
    }
}

/// <summary>A player's client.</summary>
internal sealed class RemotePlayer : IDisposable
{
    private const int FramesPerTick = 6;

    private readonly GameData _game;

    /// <param name="token">Admits the player to the battle.</param>
    public RemotePlayer(EngineHost host, GameData game, Match match, Team team, string token, ITransport transport, int port)
    {
        (Host, _game, Team) = (host, game, team);
        using var hostScope = host.Enter();
        Client = new NetClient(transport, "localhost", port, game.NetworkClockPrefab, () => Gameplay!.Presentation);
        Gameplay = new GameplayFactory(game, static (match, _, _) => new EntityBinder(match.Players)).CreateRemoteGameplay(
            Client, token, team == Team.Visitor ? match.WithReversedTeams() : match, team);
        Gameplay.OnFinished += result => Result = result;
        Gameplay.OnReward += reward => Reward = reward;
        Gameplay.OnFailedToStart += () => FailedToStart = true;
        Events = new BattleEvents(Gameplay.State);
        Gameplay.Start();
    }

    public EngineHost Host { get; }

    public Team Team { get; }

    public NetClient Client { get; }

    public RemoteGameplay Gameplay { get; }

    /// <summary>The events that the player has seen.</summary>
    public BattleEvents Events { get; }

    public GameplayResult? Result { get; private set; }

    public Reward? Reward { get; private set; }

    public bool FailedToStart { get; private set; }

    /// <summary>The tick that the player currently sees.</summary>
    public int ShownTick => Gameplay.Presentation.Clock.Tick;

    public void Tick()
    {
        for (var frame = 0; frame < FramesPerTick; frame++)
            Host.Advance(Clock.TickSize / FramesPerTick);
    }

    /// <summary>
    /// Compares the player's copy of the battle with the server's and returns a description of each difference.
    /// </summary>
    public IEnumerable<string> FindDifferences(State server)
    {
        using var hostScope = Host.Enter();
        var (writer, reader) = (new NetworkWriter(), new NetworkReader());
        var factory = new EntityFactory(_game.EntityDataset, Gameplay.Presentation.Clock);
        var (expectedIds, shownIds) = (server.Select(static entity => entity.Id), Gameplay.State.Select(static entity => entity.Id));
        var differences = expectedIds.Except(shownIds).Select(static id => $"{id} is missing")
            .Concat(shownIds.Except(expectedIds).Select(static id => $"{id} should not exist")).ToList();
        foreach (var entity in server.OfType<Entity>())
        {
            if (Gameplay.State.Get<Entity>(entity.Id) is not { } shown || factory.CreatePresentation<Entity>(entity.EntityData) is not { } expected)
                continue;
            writer.Reset();
            entity.Properties.Serialize(writer, all: true);
            reader.Load(writer.Written);
            expected.Properties.Deserialize(reader, Team, 0);
            if (!Values(expected).SequenceEqual(Values(shown)))
                differences.Add($"{entity.Id} ({entity.Key}) has different values");
        }
        return differences;

        byte[] Values(Entity of)
        {
            writer.Reset();
            of.Properties.Serialize(writer, all: true);
            return writer.Written.ToArray();
        }
    }

    public void Dispose()
    {
        using (Host.Enter())
            Gameplay.Stop();
        Host.Dispose();
    }
}

/// <summary>Counts the deaths and attacks of each entity.</summary>
internal sealed class BattleEvents
{
    public BattleEvents(State state) => state.OnAddedEntity += entity =>
    {
        entity.OnWillDestroy.Action += () => Count("death", entity);
        if (entity is IAttacker attacker)
            attacker.OnAttack.Action += _ => Count("attack", entity);
    };

    public Dictionary<string, int> Counts { get; } = [];

    /// <summary>Returns the number of events that only one of the two objects has counted.</summary>
    public int CountDifferences(BattleEvents other) => Counts.Keys.Union(other.Counts.Keys)
        .Sum(name => Math.Abs(Counts.GetValueOrDefault(name) - other.Counts.GetValueOrDefault(name)));

    private void Count(string name, IEntity entity) => Counts[$"{name} {entity.Id}"] = Counts.GetValueOrDefault($"{name} {entity.Id}") + 1;
}

/// <summary>Keeps a copy of the battle like the game's own presentation, but draws nothing.</summary>
internal sealed class PlainWorld : Component, IPresentationWorld
{
    private VisibilityController _visibility = null!;

    public World World { get; private set; } = null!;

    public PresentationClock Clock { get; private set; } = null!;

    public PresentationState State { get; } = new();

    public IPresentationCamera? Camera => null;

    public bool FogOfWar { get => !_visibility.AlwaysVisible; set => _visibility.AlwaysVisible = !value; }

    public void Run(PresentationClock.IEstimator estimator, int baseTick)
    {
        Clock.Estimator = estimator;
        Clock.Run(baseTick);
    }

    public void Cleanup() => World.Unload();

    protected override void OnCreated()
    {
        World = new World("Presentation");
        Clock = Require<PresentationClock>();
        _visibility = Require<VisibilityController>();
        State.OnAddedEntity += World.Move;
        _visibility.Bind(State, Clock);
        World.Move(Object);
    }
}
