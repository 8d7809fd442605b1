using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Plays battles between bots of the same difficulty on all cores and reports whether they are worth watching.</summary>
internal static class WatchCommand
{
    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var (count, level, map) = ArgumentReader.Read(arguments, reader =>
            (reader.ReadCount(200), reader.ReadLevel() ?? BotProfile.DifficultyLevel.Hard, reader.ReadMap(game)));
        var watched = Enumerable.Range(1, count).AsParallel().AsOrdered().Select(seed => Watch(game, seed, map, level)).ToList();

        Console.WriteLine(FormattableString.Invariant(
            $"castle {Share(w => !w.TimedOut)} draws {Share(w => w.Winner == Team.None)} home wins {Share(w => w.Winner == Team.Home)} mean_s {Mean(w => w.Seconds):0}"));
        Console.WriteLine(FormattableString.Invariant(
            $"conquests {Mean(w => w.Observer.Conquests):0.0} on {Mean(w => w.Observer.ContestedTerrains):0.0} terrains, deaths {Mean(w => w.Observer.Deaths):0} on {Mean(w => w.Observer.Battlegrounds):0.0} terrains, tier {Mean(w => w.Observer.Tier):0.0}, troops {Mean(w => w.Observer.Troops):0.0} of which idle {100 * Mean(w => w.Observer.Idle):0}%, fighting {100 * Mean(w => w.Observer.Fighting):0}% of the time"));
        var obeyed = Mean(w => w.Observer.ObeyedOrders) / Mean(w => w.Observer.ObeyedOrders + w.Observer.IgnoredOrders);
        Console.WriteLine(FormattableString.Invariant($"kept {obeyed:0.00}"));
        Report("lull", w => w.LongestLull);
        Report("standstill", w => w.LongestStandstill);
        Report("disorder", w => w.LongestDisorder);
        Report("squeeze", w => w.LongestSqueeze);
        Report("outside", w => w.FarthestOutside);

        string Share(Func<WatchedBattle, bool> condition) => FormattableString.Invariant($"{100f * watched.Count(condition) / count:0}%");
        float Mean(Func<WatchedBattle, float> figure) => watched.Average(figure);
        void Report(string name, Func<BattleObserver, float> figure)
        {
            var sorted = watched.OrderBy(w => figure(w.Observer)).ToList();
            var worst = sorted[^1];
            Console.WriteLine(FormattableString.Invariant(
                $"longest {name} median {figure(sorted[count / 2].Observer):0.0} p90 {figure(sorted[count * 9 / 10].Observer):0.0} worst {figure(worst.Observer):0.0} in battle {worst.Seed}"));
        }
    }

    private static WatchedBattle Watch(GameData game, int seed, string? map, BotProfile.DifficultyLevel level)
    {
        using var battle = BattlesCommand.CreateBattle(game, seed, map, level, level);
        var observer = new BattleObserver(battle);
        while (!battle.Finished)
        {
            battle.Host.Advance(Clock.TickSize);
            observer.Observe();
        }
        return new WatchedBattle(seed, battle.Winner, battle.TimedOut, battle.Seconds, observer);
    }

    private sealed record WatchedBattle(int Seed, Team Winner, bool TimedOut, float Seconds, BattleObserver Observer);
}
