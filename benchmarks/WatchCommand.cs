using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Plays battles between two equal bots on all cores and says whether they were worth watching.</summary>
internal static class WatchCommand
{
    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var (count, level, field) = Words.Read(arguments, words => (words.Number(200), words.Level() ?? BotProfile.DifficultyLevel.Hard, words.Field(game)));
        var watched = Enumerable.Range(1, count).AsParallel().AsOrdered().Select(seed => Watch(game, seed, field, level)).ToList();

        Console.WriteLine(FormattableString.Invariant(
            $"castle {Share(w => !w.TimedOut)} draws {Share(w => w.Winner == Team.None)} home wins {Share(w => w.Winner == Team.Home)} mean_s {Mean(w => w.Seconds):0}"));
        Console.WriteLine(FormattableString.Invariant(
            $"conquests {Mean(w => w.Watch.Conquests):0.0} on {Mean(w => w.Watch.Contested):0.0} terrains, deaths {Mean(w => w.Watch.Deaths):0} on {Mean(w => w.Watch.Battlegrounds):0.0} terrains, tier {Mean(w => w.Watch.Tier):0.0}, troops {Mean(w => w.Watch.Troops):0.0} of which idle {100 * Mean(w => w.Watch.Idle):0}%, fighting {100 * Mean(w => w.Watch.Fighting):0}% of the time"));
        Console.WriteLine(FormattableString.Invariant($"kept {Mean(w => w.Watch.Kept) / Mean(w => w.Watch.Kept + w.Watch.Ignored):0.00}"));
        Report("lull", w => w.LongestLull);
        Report("standstill", w => w.LongestStandstill);
        Report("disorder", w => w.LongestDisorder);
        Report("squeeze", w => w.LongestSqueeze);
        Report("outside", w => w.FarthestOutside);

        string Share(Func<Watched, bool> condition) => FormattableString.Invariant($"{100f * watched.Count(condition) / count:0}%");
        float Mean(Func<Watched, float> figure) => watched.Average(figure);
        void Report(string name, Func<BattleWatch, float> figure)
        {
            var sorted = watched.OrderBy(w => figure(w.Watch)).ToList();
            var worst = sorted[^1];
            Console.WriteLine(FormattableString.Invariant(
                $"longest {name} median {figure(sorted[count / 2].Watch):0.0} p90 {figure(sorted[count * 9 / 10].Watch):0.0} worst {figure(worst.Watch):0.0} in battle {worst.Seed}"));
        }
    }

    private static Watched Watch(GameData game, int seed, string? field, BotProfile.DifficultyLevel level)
    {
        using var battle = BattlesCommand.Start(game, seed, field, level, level);
        var watch = new BattleWatch(battle);
        while (!battle.Finished)
        {
            battle.Host.Advance(Clock.TickSize);
            watch.Observe();
        }
        return new Watched(seed, battle.Winner, battle.TimedOut, battle.Seconds, watch);
    }

    private sealed record Watched(int Seed, Team Winner, bool TimedOut, float Seconds, BattleWatch Watch);
}
