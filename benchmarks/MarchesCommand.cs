using System.Numerics;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Benchmarks;

/// <summary>
/// Sends each army towards the enemy's castle twice: once with a single order, and once with repeated orders that include newly
/// trained troops. Reports how many armies arrive later because of the repetition.
/// </summary>
internal static class MarchesCommand
{
    private const float MaxSeconds = 60;
    private const float MaxDelay = 0.5f;

    // The distance from the target at which troops count as arrived, in world units. A large army does not fit on one terrain.
    private const float MaxGoalDistance = 3.5f;

    private static readonly float[] OrderIntervals = [0.3f, 0.7f, 1, 2, 3.5f];
    private static readonly string[][] Armies =
    [
        [.. Enumerable.Repeat("swordsman", 4)],
        [.. Enumerable.Repeat("outrider", 6)],
        ["swordsman", "swordsman", "archer", "archer", "catapult", "trebuchet"],
        [.. Enumerable.Repeat("spearman", 12), .. Enumerable.Repeat("archer", 12)],
    ];

    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var maps = ArgumentReader.Read(arguments, reader => reader.ReadMap(game)) is { } chosenMap
            ? [chosenMap]
            : game.MapDataset.Select(static map => map.Key).ToList();
        var marches =
            from map in maps
            from team in new[] { Team.Home, Team.Visitor }
            from army in Armies
            from pause in OrderIntervals
            select (Map: map, Team: team, Army: army, Pause: pause);
        var delays = marches.AsParallel()
            .Select(march =>
                Measure(game, march.Map, march.Team, march.Army, march.Pause, repeats: true)
                - Measure(game, march.Map, march.Team, march.Army, march.Pause, repeats: false))
            .ToList();
        var late = delays.Count(static delay => delay > MaxDelay);
        Console.WriteLine(FormattableString.Invariant($"marches {delays.Count} late {late} worst_s {delays.Max():0.0}"));
    }

    /// <summary>
    /// Returns the time in seconds until the whole army has reached the middle of the road, but at most <see cref="MaxSeconds"/>.
    /// </summary>
    private static float Measure(GameData game, string map, Team team, string[] army, float interval, bool repeats)
    {
        var idler = new ComputerPlayer(BotProfile.DifficultyLevel.Easy, 0, Script.Idler) { Cards = [.. Armies.SelectMany(static cards => cards).Distinct()] };
        using var battle = new ComputerBattle(game, map, seed: 1, idler, idler);
        var finder = new PathFinder(battle.State, game.MapDataset.Find(map)!.Graph);
        var start = finder.FindWalls(team).First().NodeId!;
        var road = finder.Graph.GetClosestPathToEnemyCastle(team, finder.Graph.Get(start))!.Nodes;
        var target = finder.Get(road[road.Length / 2]);
        foreach (var card in army)
            Train(card);
        var troops = battle.State.Get<TroopEntity>().ToList();
        Send(troops);
        for (var (time, next) = (0f, interval); time < MaxSeconds; time += Clock.TickSize)
        {
            battle.Host.Advance(Clock.TickSize);
            if (troops.TrueForAll(troop => Vector3.Distance(troop.Position, target.Position) < MaxGoalDistance))
                return time;
            if (time < next)
                continue;
            next += interval;
            Train("archer");
            Send(repeats ? battle.State.Get<TroopEntity>().ToList() : [battle.State.Get<TroopEntity>().Last()]);
        }
        return MaxSeconds;

        void Train(string card)
        {
            var troop = ((BarrackCardData)game.CardDataset.Find(card)!).BarrackData.SpawnEntity;
            battle.Room.ActionFactory.CreateSpawnAction(0, 0, team, new SpawnActionData(troop.Key, start, 1)).Execute();
        }

        void Send(List<TroopEntity> sent)
        {
            var path = finder.Find(team, sent.Centroid(), target.NodeId!, sent);
            var order = new MoveActionData([.. sent.Select(static troop => troop.Id)], [.. path.Select(static waypoint => waypoint.Identifier)]);
            battle.Room.ActionFactory.CreateMoveAction(0, 0, team, order).Execute();
        }
    }
}
