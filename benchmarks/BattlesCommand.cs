using System.Diagnostics;
using Engine;
using Engine.Content;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Plays battles between two equal bots, one after another, and says how they ended and what they cost.</summary>
internal static class BattlesCommand
{
    private const int WarmUpBattles = 2;

    private static readonly string[] Maps = ["three_roads", "twin_fords"];

    public static void Run(string[] arguments)
    {
        var count = arguments.Length > 0 ? int.Parse(arguments[0]) : 60;
        var game = new GameData(ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly));
        for (var seed = 0; seed < WarmUpBattles; seed++)
            Play(game, seed, []);

        var ticks = new List<Tick>(count * 2000);
        var (castle, time, draws, seconds) = (0, 0, 0, 0f);
        var start = Stopwatch.GetTimestamp();
        for (var seed = 1; seed <= count; seed++)
        {
            using var battle = Play(game, seed, ticks);
            seconds += battle.Seconds;
            if (battle.TimedOut)
                time++;
            else
                castle++;
            if (battle.Winner == Team.None)
                draws++;
        }
        var computing = Stopwatch.GetElapsedTime(start).TotalSeconds;
        var durations = ticks.Select(static tick => tick.Milliseconds).Order().ToArray();
        var bytes = ticks.Select(static tick => (double)tick.Bytes).ToList().Median();
        Console.WriteLine(FormattableString.Invariant(
            $"battles {count} castle {castle} time {time} draws {draws} mean_s {seconds / count:0} speed {seconds / computing:0} p999_tick_ms {durations[(int)(durations.Length * 0.999)]:0.00} bytes_per_tick {bytes:0} peak_entities {ticks.Max(static tick => tick.Entities)}"));
    }

    public static string Map(int seed) => Maps[seed % Maps.Length];

    /// <summary>Sets up the battle that belongs to a seed.</summary>
    public static ComputerBattle Start(
        GameData game, int seed, BotProfile.DifficultyLevel home = BotProfile.DifficultyLevel.Hard, BotProfile.DifficultyLevel visitor = BotProfile.DifficultyLevel.Hard)
    {
        var decks = ComputerPlayer.DeckCount;
        return new ComputerBattle(
            game, Map(seed), seed, new ComputerPlayer(home, seed % decks), new ComputerPlayer(visitor, seed / decks % decks));
    }

    private static ComputerBattle Play(GameData game, int seed, List<Tick> ticks)
    {
        var battle = Start(game, seed);
        while (!battle.Finished)
        {
            var (allocated, start) = (GC.GetAllocatedBytesForCurrentThread(), Stopwatch.GetTimestamp());
            battle.Host.Advance(Clock.TickSize);
            ticks.Add(new Tick(
                Stopwatch.GetElapsedTime(start).TotalMilliseconds, GC.GetAllocatedBytesForCurrentThread() - allocated, battle.State.Count()));
        }
        if (battle.Error != null)
            throw new InvalidOperationException($"Battle {seed} had an error.", battle.Error);
        return battle;
    }

    private readonly record struct Tick(double Milliseconds, long Bytes, int Entities);
}
