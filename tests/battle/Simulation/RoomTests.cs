using Engine;
using Logging;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Binders;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation;
using Taloran.Shared.Game.Simulation.Bots;

namespace Taloran.Battle.Tests.Simulation;

public class RoomTests
{
    [Fact]
    public void Battlefield_entities_are_created_in_a_fixed_order()
    {
        using var battle = TestBattle.On("twin_fords");

        var types = battle.State.OrderBy(entity => entity.Id).Select(entity => entity.GetType().Name.Replace("Entity", ""));

        string[] side = ["Visibility", "Castle", "CastleWall", "Player", "ResourceGenerator"];
        Assert.Equal(["Referee", .. Enumerable.Repeat("Terrain", 7), .. side, .. side], types);
        Assert.Equal(Enumerable.Range(1, 18).Select(id => (uint)id), battle.State.Select(entity => entity.Id).Order());
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Tutorial_bot_spawns_and_moves_troops_as_instructed(int lesson)
    {
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
        using var _ = host.Enter();
        var warnings = new List<string>();
        host.Log.Received += entry => warnings.AddRange(entry.Kind >= LogKind.Warning ? [entry.Text] : []);
        var cards = new CardFactory(TestBattle.Game.CardDataset);
        var match = new MatchFactory(cards, new ProfileFactory(cards), TestBattle.Game.MatchDataset, TestBattle.Game.MapDataset).CreateTutorial(lesson);
        var room = new RoomFactory(TestBattle.Game).CreateLocalRoom();
        room.Start(match);
        var state = room.Simulation.State;
        var bot = state.FindPlayer(Team.Visitor)!.GetComponent<TutorialBotBehaviour>()!;
        var home = match.Map.Graph.GetCastleNodes(Team.Visitor).Single();
        var from = state.FindOne<TerrainEntity>(terrain => terrain.NodeId == home.Id)!;
        var to = state.FindOne<TerrainEntity>(terrain => terrain.NodeId == home.AdjacentNodes[0].Id)!;

        bot.ScheduleSpawnAt("SwordsmanTroopData", 4, from.NodeId);
        host.Advance(1);
        bot.Move([.. from.Troops], to);
        host.Advance(15);

        Assert.Equal(4, to.Troops.Count);
        Assert.Empty(warnings);
    }

    [Fact]
    public void Order_sent_before_the_battle_starts_is_rejected()
    {
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
        using var _ = host.Enter();
        var room = new RoomFactory(TestBattle.Game).CreateLocalRoom();
        var results = new List<string>();
        room.Simulation.ActionQueue.OnCanceled += (action, reason) => results.Add($"{action.AsText()} {reason}");
        room.Simulation.ActionQueue.OnExecuted += action => results.Add(action.AsText());

        room.Simulation.ActionQueue.Enqueue(room.ActionFactory.CreateMoveAction(0, 0, Team.Home, new MoveActionData([1], ["n1"])));
        room.Start(TestBattle.CreateMatch("twin_fords"));
        host.Advance(1);

        Assert.Equal(["MoveAction: 1 to n1 Invalid"], results);
    }

    [Fact]
    public void Second_battle_room_can_only_be_created_after_the_first_is_closed()
    {
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
        using var _ = host.Enter();
        var rooms = new RoomFactory(TestBattle.Game);
        var first = rooms.CreateLocalRoom();
        first.Start(TestBattle.CreateMatch("twin_fords"));

        Assert.Throws<InvalidOperationException>(rooms.CreateLocalRoom);
        Assert.Same(first.Simulation, host.Find<SimulationWorld>());

        first.Shutdown();
        Assert.Same(rooms.CreateLocalRoom().Simulation, host.Find<SimulationWorld>());
    }

    [Fact]
    public void Battle_that_fails_to_start_does_not_block_the_next_one()
    {
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
        using var _ = host.Enter();
        var battles = new GameplayFactory(TestBattle.Game, static (match, _, _) => new EntityBinder(match.Players));

        Assert.Throws<InvalidOperationException>(() => battles.CreateLocalGameplay(TestBattle.CreateMatch("no_such_map"), null, Team.Home));

        Assert.NotNull(new RoomFactory(TestBattle.Game).CreateLocalRoom());
    }

    [Fact]
    public void Battle_room_leaves_no_objects_behind_after_it_is_shut_down()
    {
        using var host = new EngineHost(new HostSettings { StepLength = Clock.TickSize, Log = new Log(null) });
        using var _ = host.Enter();
        var lines = new List<string>();
        host.Log.Received += entry => lines.AddRange(entry.Kind >= LogKind.Warning ? [entry.Text] : []);
        var stopped = 0;
        var worlds = new List<WeakReference>();
        for (var i = 0; i < 10; i++)
            worlds.Add(PlayAndShutDown(toTheEnd: i % 2 == 0));

        Assert.Equal(10, stopped);
        Assert.Empty(lines);
        Assert.Null(host.FindScene("Simulation"));
        Assert.Null(host.FindByTag("SimulationWorld"));
        Assert.Empty(host.MainScene.Roots);
        host.Advance(Clock.TickSize);
        GC.Collect();
        // The last world may still be in memory because lists in the game loop can refer to it until they are used again.
        Assert.InRange(worlds.Count(world => world.IsAlive), 0, 1);

        WeakReference PlayAndShutDown(bool toTheEnd)
        {
            var room = new RoomFactory(TestBattle.Game).CreateLocalRoom();
            room.OnStopped += () => stopped++;
            room.Start(TestBattle.CreateMatch("twin_fords"));
            // Listeners may close the room as soon as the battle is over, in the middle of its last tick.
            room.OnFinished += _ => room.Shutdown();
            if (toTheEnd)
                room.Simulation.ActionQueue.Enqueue(room.ActionFactory.CreateGiveUpAction(0, 0, Team.Home, default));
            for (var tick = 0; tick < 20; tick++)
                host.Advance(Clock.TickSize);
            room.Shutdown();
            room.Shutdown();
            return new WeakReference(room.Simulation);
        }
    }
}
