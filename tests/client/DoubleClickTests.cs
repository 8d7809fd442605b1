using System.Numerics;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Tests;

/// <summary>Somebody double-clicks out of habit.</summary>
public sealed class DoubleClickTests
{
    private const double Frame = 0.05;
    private const double TimeToArrive = 0.3;
    private const double TimeToOpen = 1;
    private const double TimeToAnswer = 1.5;

    // So tall that no list hides anything.
    private static readonly Vector2 Window = new(750, 3000);

    [Fact]
    public async Task A_double_click_opens_and_buys_what_a_click_does()
    {
        var outcomes = await Task.WhenAll(new double?[] { null, 0.15, 0.35 }.Select(static pause => Task.Run(() => ClickEverything(pause))));

        var surprises = outcomes.SelectMany(of => of.Except(outcomes[0])).ToList();
        Assert.True(outcomes[0].Count > 100 && surprises.Count == 0, string.Join('\n', surprises));
    }

    /// <summary>Clicks on everything on every screen, and tells what then is open and what it has cost.</summary>
    /// <param name="pause">Seconds until the second click; null for a single one.</param>
    private static List<string> ClickEverything(double? pause)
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
                Pass(game, TimeToArrive);
                screen.Open();
                Pass(game, TimeToOpen);
                // Arrows lead on with every click.
                if (FindTargets(game).Where(static target => target.Name is not ("PreviousArena" or "NextArena")).ElementAtOrDefault(number) is not { Name: { } name } target)
                    break;
                var (coins, gems) = (player.Soft, player.Hard);
                Click(game, target.Place);
                if (pause is { } seconds)
                {
                    Pass(game, seconds - 2 * Frame);
                    Click(game, target.Place);
                }
                Pass(game, TimeToAnswer - (pause ?? 0));
                var open = game.FindAll<View>().Select(static view => view.GetType().Name).Concat(FindTargets(game).Select(static target => target.Name));
                outcomes.Add($"{screen.Name}, {name}: {coins - player.Soft} coins and {gems - player.Hard} gems for {string.Join(' ', open)}");
            }
        }
        return outcomes;
    }

    /// <summary>All that answers to clicks, each with a place where nothing lies over it. One cell stands for all of its kind.</summary>
    private static IEnumerable<(string Name, Vector2 Place)> FindTargets(TestGame game) =>
        (from target in game.FindAll<IClickHandler>().Select(static handler => ((Component)handler).Object).Distinct()
         let area = target.Rectangle!.Bounds
         let place = new[] { area.Centre, area.Min + Vector2.One, area.Max - Vector2.One }.Where(place => IsIn(place) && FindTarget(game, place) == target).Cast<Vector2?>().FirstOrDefault()
         where place != null && CanvasGroup.Allows(target)
         select (target.Name, place.Value)).DistinctBy(static target => target.Name);

    private static bool IsIn(Vector2 place) => place is { X: > 0, Y: > 0 } && place.X < Window.X && place.Y < Window.Y;

    private static SceneObject? FindTarget(TestGame game, Vector2 place)
    {
        var hit = game.Host.Interface.HitTest(place)?.Object;
        while (hit != null && !hit.Components.Any(static component => component is IClickHandler))
            hit = hit.Parent;
        return hit;
    }

    private static void Click(TestGame game, Vector2 place)
    {
        game.Send(PointerAction.Press, place);
        Pass(game, Frame);
        game.Send(PointerAction.Release, place);
        Pass(game, Frame);
    }

    private static void Pass(TestGame game, double seconds)
    {
        for (; seconds > 1e-6; seconds -= Frame)
            game.Host.Advance(Math.Min(seconds, Frame));
    }
}
