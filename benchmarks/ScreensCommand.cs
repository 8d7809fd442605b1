using System.Collections;
using System.Diagnostics;
using System.Reflection;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Tests;

namespace Taloran.Benchmarks;

/// <summary>
/// Leak test: repeatedly opens and closes each screen. Reports the slowest frame while each screen opens, and how much is left
/// behind.
/// </summary>
internal static class ScreensCommand
{
    private const int Rounds = 100;
    private const BindingFlags Fields = BindingFlags.Instance | BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.Public;

    public static void Run(string[] arguments)
    {
        var rounds = ArgumentReader.Read(arguments, static reader => reader.ReadCount(Rounds));
        using var game = new TestGame();
        var account = game.EnterHome(TestAccount.CreateRich);
        var (caches, screens) = (account.Caches, AllScreens.Of(game, account));
        foreach (var screen in screens)
            Measure(screen, 3);
        var before = Count();
        var times = screens.Select(screen => (screen.Name, Time: Measure(screen, rounds))).OrderByDescending(static screen => screen.Time).ToList();
        var left = Count() - before;
        foreach (var (name, time) in times)
            Console.WriteLine(FormattableString.Invariant($"{name} {time:0.0} ms"));
        Console.WriteLine(FormattableString.Invariant($"screens {screens.Count} worst_open_ms {times[0].Time:0.0} {times[0].Name} leaked {left}"));

        double Measure(Screen screen, int times)
        {
            var figures = new List<double>();
            for (var i = 0; i < times; i++)
            {
                var longest = MeasureFrame(screen.Open);
                // Also measures the next frames because a page only appears after the previous one has disappeared.
                for (var frame = 0; frame < 30; frame++)
                    longest = Math.Max(longest, MeasureFrame(static () => { }));
                figures.Add(longest);
                screen.Close();
                game.Run(0.6);
            }
            return figures.Median();
        }

        double MeasureFrame(Action action)
        {
            var start = Stopwatch.GetTimestamp();
            action();
            game.Host.Advance(1 / 60.0);
            game.Host.Interface.Arrange();
            return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }

        // Counts scene objects, tweens, and the listeners of objects that outlive a screen.
        int Count()
        {
            game.Wireframe.PresentPageHolder();
            game.Run(10);
            var tweens = (ICollection)typeof(Engine.Tweens.TweenRunner).GetField("_tweens", Fields)!.GetValue(game.Host.Tweens)!;
            object[] sources =
            [
                caches.PlayerCache, caches.CollectionCache, caches.ChestCache, caches.StoreCache, caches.PiggyBankCache,
                caches.TutorialCache, caches.LeagueCache, caches.RankingCache,
                game.Host.Display, game.Host.Application, game.Host.Interface,
            ];
            return game.Host.Scenes.SelectMany(static scene => scene.Roots).Sum(CountObjects) + tweens.Count + sources.Sum(CountListeners);
        }
    }

    private static int CountObjects(SceneObject root) => 1 + root.Children.Sum(CountObjects);

    private static int CountListeners(object source)
    {
        var count = 0;
        for (var type = source.GetType(); type != null; type = type.BaseType)
        {
            count += type.GetFields(Fields | BindingFlags.DeclaredOnly)
                .Select(field => field.GetValue(source))
                .OfType<Delegate>()
                .Sum(static listeners => listeners.GetInvocationList().Length);
        }
        return count;
    }
}
