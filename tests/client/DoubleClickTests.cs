using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Tests;

/// <summary>Tests the screens with players who double-click out of habit, or click five times within a second.</summary>
public sealed class DoubleClickTests
{
    private const double Frame = 0.05;
    private const double TimeToArrive = 0.3;
    private const double TimeToOpen = 1;
    private const double TimeToAnswer = 1.5;

    // Here, five clicks may do more than a single click.
    private static readonly string[] RepeatableTargets = ["CardOfferPopupView, Buy:", "NewCardView, Fog:"];

    // Tall enough to show all lists completely.
    private static readonly Vector2 Window = new(750, 3000);

    [Fact]
    public async Task Rapid_clicks_anywhere_open_and_buy_no_more_than_a_single_click()
    {
        (int Clicks, double Pause)[] habits = [(1, 0), (2, 0.15), (2, 0.35), (5, 0.2)];
        var outcomes = await Task.WhenAll(habits.Select(static habit => Task.Run(() => ClickEverything(habit.Clicks, habit.Pause))));

        outcomes[^1].RemoveAll(static outcome => RepeatableTargets.Any(outcome.StartsWith));
        var differences = outcomes.SelectMany(of => of.Except(outcomes[0])).ToList();
        Assert.True(outcomes[0].Count > 100 && differences.Count == 0, string.Join('\n', differences));
    }

    /// <summary>Clicks on everything on all screens and returns what is open afterwards and what it has cost.</summary>
    /// <param name="pause">Seconds between two clicks.</param>
    private static List<string> ClickEverything(int clicks, double pause)
    {
        using var game = new TestGame();
        game.Host.Display.Resize(Window);
        var account = game.EnterHome(TestAccount.CreateRich);
        var (player, outcomes) = (account.Caches.PlayerCache, new List<string>());
        foreach (var screen in AllScreens.Of(game, account))
        {
            for (var number = 0; ; number++)
            {
                game.Wireframe.PresentPageHolder();
                Advance(game, TimeToArrive);
                screen.Open();
                Advance(game, TimeToOpen);
                // Skips these arrows because each click is meant to move on to another arena.
                if (FindTargets(game)
                    .Where(static target => target.Name is not ("PreviousArena" or "NextArena"))
                    .ElementAtOrDefault(number) is not { Name: { } name } target)
                    break;
                var (coins, gems) = (player.Soft, player.Hard);
                Click(game, target.Place);
                for (var i = 1; i < clicks; i++)
                {
                    Advance(game, pause - 2 * Frame);
                    Click(game, target.Place);
                }
                Advance(game, TimeToAnswer - (clicks - 1) * pause);
                var open = game.FindAll<View>().Select(static view => view.GetType().Name).Concat(FindTargets(game).Select(static target => target.Name));
                var cost = $"{coins - player.Soft} coins and {gems - player.Hard} gems";
                outcomes.Add($"{screen.Name}, {name}: {cost} for {(Settings.MusicEnabled ? "music " : "")}{string.Join(' ', open)}");
            }
        }
        return outcomes;
    }

    /// <summary>
    /// Returns everything that can be clicked, each with an uncovered position. Only one of several targets with the same name is
    /// returned.
    /// </summary>
    private static IEnumerable<(string Name, Vector2 Place)> FindTargets(TestGame game) =>
        (from target in game.FindAll<IClickHandler>().Select(static handler => ((Component)handler).Object).Distinct()
         let area = target.Rectangle!.Bounds
         let position = new[] { area.Centre, area.Min + Vector2.One, area.Max - Vector2.One }
             .Where(position => IsInWindow(position) && FindTarget(game, position) == target)
             .Cast<Vector2?>()
             .FirstOrDefault()
         where position != null && CanvasGroup.AllowsInput(target)
         select (target.Name, position.Value)).DistinctBy(static target => target.Name);

    private static bool IsInWindow(Vector2 position) => position is { X: > 0, Y: > 0 } && position.X < Window.X && position.Y < Window.Y;

    private static SceneObject? FindTarget(TestGame game, Vector2 position)
    {
        var hit = game.Host.Interface.HitTest(position)?.Object;
        while (hit != null && !hit.Components.Any(static component => component is IClickHandler))
            hit = hit.Parent;
        return hit;
    }

    private static void Click(TestGame game, Vector2 position)
    {
        game.Send(PointerAction.Press, position);
        Advance(game, Frame);
        game.Send(PointerAction.Release, position);
        Advance(game, Frame);
    }

    private static void Advance(TestGame game, double seconds)
    {
        for (; seconds > 1e-6; seconds -= Frame)
            game.Host.Advance(Math.Min(seconds, Frame));
    }
}
