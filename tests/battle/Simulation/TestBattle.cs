using Engine;
using Engine.Loop;
using Logging;
using Taloran.Battle.Tests.Data;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Battle.Tests.Simulation;

/// <summary>A battle with the game's real data, in which only the test gives orders.</summary>
internal sealed class TestBattle : IDisposable
{
    private readonly HostScope _hostScope;
    private readonly ActionValidator _validator;
    private readonly Dictionary<Team, LocalActionScheduler> _orders = [];

    private TestBattle(string map, string[] deck)
    {
        Host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
        Host.Seed(1);
        Host.Log.Received += entry => Errors.AddRange(entry.Error is { } error ? [error] : []);
        _hostScope = Host.Enter();
        var match = CreateMatch(map, deck);
        Room = new Room(Game);
        Room.OnFinished += winner => Winner = winner;
        Room.Start(match);
        Finder = new PathFinder(State, match.Map.Graph);
        _validator = new ActionValidator(Game.EntityDataset, State, Finder, match.Rules);
    }

    public static GameData Game => ShippedContentTests.Game;

    public EngineHost Host { get; }

    public Room Room { get; }

    public SimulationState State => Room.Simulation.State;

    public PathFinder Finder { get; }

    /// <summary>All exceptions inside the battle.</summary>
    public List<Exception> Errors { get; } = [];

    /// <summary>The winner, or null while the battle continues.</summary>
    public Team? Winner { get; private set; }

    /// <summary>The troops that the latest call to <see cref="With"/> has added.</summary>
    public List<TroopEntity> Troops { get; private set; } = [];

    /// <param name="map">The key of the map.</param>
    /// <param name="cards">The deck of both teams. By default, it contains all cards that players can select.</param>
    public static TestBattle On(string map, params string[] cards) => new(map, cards);

    public static Match CreateMatch(string map, params string[] cards)
    {
        if (cards.Length == 0)
            cards = [.. Game.CardDataset.Where(static card => card.Selectable).Select(static card => card.Key)];
        var deck = new CardFactory(Game.CardDataset).CreateDeck(1, cards.Select(static card => new CardKey(card, 1)));
        var data = Game.MatchDataset.MultiplayerMatch;
        return new Match(
            data, Game.MapDataset.Find(map), DateTime.UnixEpoch,
            new Player(Team.Home, data.Player, new Profile("Home", "", 0, deck)), new Player(Team.Visitor, data.Player, new Profile("Visitor", "", 0, deck)));
    }

    public CastleEntity Castle(Team team) => State.FindCastle(team)!;

    public PlayerEntity Player(Team team) => State.FindPlayer(team)!;

    public RefereeEntity Referee => State.FindReferee()!;

    public TerrainEntity Terrain(string node) => Finder.GetTerrain(node)!;

    /// <summary>Returns the scheduler for a team's orders, which validates them like those of a player.</summary>
    public LocalActionScheduler Orders(Team team)
    {
        if (!_orders.TryGetValue(team, out var orders))
        {
            orders = new LocalActionScheduler(Room.Simulation.Clock, team, team, Room.Simulation.ActionQueue, Room.ActionFactory, _validator);
            _orders.Add(team, orders);
        }
        return orders;
    }

    /// <summary>Puts a card's troops on a terrain. By default, this is the terrain with the team's castle wall.</summary>
    public TestBattle With(Team team, string card, int count = 1, string? at = null)
    {
        var known = State.Get<TroopEntity>().ToList();
        var troop = ((BarrackCardData)Game.CardDataset.Find(card)!).BarrackData.SpawnEntity;
        var validation = default(SpawnValidation);
        Orders(team).Schedule(new SpawnActionData(troop.Key, at ?? Finder.FindWalls(team).First().NodeId, count), ref validation);
        Assert.True(validation);
        Tick();
        Troops = [.. State.Get<TroopEntity>().Except(known)];
        return this;
    }

    /// <summary>Sends the <see cref="Troops"/> to a terrain.</summary>
    public TestBattle MarchingTo(string node)
    {
        var team = Troops[0].Team;
        var path = Finder.Find(team, Troops.Centroid(), node, Troops);
        var validation = default(MovementValidation);
        Orders(team).Schedule(new MoveActionData([.. Troops.Select(troop => troop.Id)], [.. path.Select(waypoint => waypoint.Identifier)]), ref validation);
        Assert.True(validation);
        return this;
    }

    /// <summary>Gives a team the money for a building and builds it.</summary>
    public BuildingEntity Build(Team team, string card, string node)
    {
        var data = ((BuildingCardData)Game.CardDataset.Find(card)!).Data;
        Player(team).AddResource(data.Cost);
        var validation = default(BuildValidation);
        Orders(team).Schedule(new BuildActionData(data.Key, node), ref validation);
        Assert.Null(validation.Result);
        Tick();
        return State.Get<BuildingEntity>().Last();
    }

    public TestBattle Tick(int count = 1)
    {
        for (var i = 0; i < count; i++)
            Host.Advance(Clock.TickSize);
        Assert.Empty(Errors);
        return this;
    }

    public TestBattle Run(float seconds) => Tick((int)MathF.Round(seconds / Clock.TickSize));

    /// <summary>Runs until a condition is true and returns how many seconds that took. Fails if it takes too long.</summary>
    public float RunUntil(Func<TestBattle, bool> condition, float within)
    {
        var start = Room.Simulation.Clock.CurrentTime;
        while (!condition(this))
        {
            Assert.True(Room.Simulation.Clock.CurrentTime - start < within, $"It did not happen within {within} seconds.");
            Tick();
        }
        return Room.Simulation.Clock.CurrentTime - start;
    }

    public void Dispose()
    {
        _hostScope.Dispose();
        Host.Dispose();
    }
}
