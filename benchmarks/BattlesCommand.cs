using System.Diagnostics;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>
/// Plays battles between bots of the same difficulty and reports how the battles ended and how much time and memory they took. For
/// a single map, also reports who won.
/// </summary>
internal static class BattlesCommand
{
    private const int WarmUpBattles = 2;

    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var (count, map) = ArgumentReader.Read(arguments, reader => (reader.ReadCount(60), reader.ReadMap(game)));
        for (var seed = 0; seed < WarmUpBattles; seed++)
            Play(game, seed, map);

        // With a given map, only the results matter, so the battles run on all cores. Without one, they run one after another,
        // because a tick can only be timed if nothing else runs.
        var start = Stopwatch.GetTimestamp();
        var battles = Enumerable.Range(1, count)
            .AsParallel().WithDegreeOfParallelism(map == null ? 1 : Environment.ProcessorCount)
            .Select(seed => Play(game, seed, map)).ToList();
        var computing = Stopwatch.GetElapsedTime(start).TotalSeconds;

        var ticks = battles.SelectMany(static battle => battle.Ticks).ToList();
        var durations = ticks.Select(static tick => tick.Milliseconds).Order().ToArray();
        var bytes = ticks.Select(static tick => (double)tick.Bytes).ToList().Median();
        var (seconds, time) = (battles.Sum(static battle => battle.Seconds), battles.Count(static battle => battle.TimedOut));
        var wins = map == null ? "" : $" home {100.0 * CountWins(Team.Home) / count:0} visitor {100.0 * CountWins(Team.Visitor) / count:0}";
        Console.WriteLine(FormattableString.Invariant(
            $"battles {count} castle {count - time} time {time} draws {CountWins(Team.None)} mean_s {seconds / count:0} speed {seconds / computing:0} p999_tick_ms {durations[(int)(durations.Length * 0.999)]:0.00} bytes_per_tick {bytes:0} peak_entities {ticks.Max(static tick => tick.Entities)}{wins}"));

        int CountWins(Team team) => battles.Count(battle => battle.Winner == team);
    }

    /// <summary>Creates the battle with the given seed.</summary>
    /// <param name="map">The map, or null to choose one by the seed.</param>
    public static ComputerBattle CreateBattle(
        GameData game, int seed, string? map = null,
        BotProfile.DifficultyLevel home = BotProfile.DifficultyLevel.Hard, BotProfile.DifficultyLevel visitor = BotProfile.DifficultyLevel.Hard)
    {
        var setup = BattleSetup.FromSeed(game, seed, map);
        return new ComputerBattle(game, setup.Map, seed, new ComputerPlayer(home, setup.HomeDeck), new ComputerPlayer(visitor, setup.VisitorDeck));
    }

    private static Result Play(GameData game, int seed, string? map)
    {
        using var battle = CreateBattle(game, seed, map);
        var ticks = new List<Tick>(2000);
        while (!battle.Finished)
        {
            var (allocated, start) = (GC.GetAllocatedBytesForCurrentThread(), Stopwatch.GetTimestamp());
            battle.Host.Advance(Clock.TickSize);
            ticks.Add(new Tick(
                Stopwatch.GetElapsedTime(start).TotalMilliseconds, GC.GetAllocatedBytesForCurrentThread() - allocated, battle.State.Count()));
        }
        return battle.Error == null
            ? new Result(battle.Winner, battle.TimedOut, battle.Seconds, ticks)
            : throw new InvalidOperationException($"Battle {seed} had an error.", battle.Error);
    }

    private sealed record Result(Team Winner, bool TimedOut, float Seconds, List<Tick> Ticks);

    private readonly record struct Tick(double Milliseconds, long Bytes, int Entities);
}
