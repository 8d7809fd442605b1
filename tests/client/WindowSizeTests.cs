using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Tests;

public sealed class WindowSizeTests
{
    private static readonly Vector2 Small = new(360, 640);
    private static readonly Vector2 Large = new(1280, 720);

    [Fact]
    public void Nothing_is_out_of_place_after_the_window_was_enlarged()
    {
        var (found, expected) = (MeasureScreens(openedIn: Small), MeasureScreens(openedIn: Large));

        Assert.Equal(("", expected.Count), (string.Join('\n', found.Except(expected)), found.Count));
    }

    /// <summary>Opens every screen in a window of a size and tells where everything lies when it has become large.</summary>
    private static List<string> MeasureScreens(Vector2 openedIn)
    {
        using var game = new TestGame();
        game.Host.Display.Resize(openedIn);
        var account = game.EnterHome(TestAccount.CreateRich);
        var (bank, places) = (account.Caches.PiggyBankCache, new List<string>());
        foreach (var screen in AllScreens.Of(game, account))
        {
            game.Host.Display.Resize(openedIn);
            screen.Open();
            game.Run(1);
            game.Host.Display.Resize(Large);
            // The piggy bank comes to show what falls into it, and leaves again.
            bank.Reset();
            bank.AddPoints("magical");
            game.Run(5);
            places.AddRange(game.FindAll<Graphic>().Select(graphic => $"{screen.Name}: {GetPath(graphic.Object)} at {graphic.Rectangle.Bounds.Centre:0}"));
            screen.Close();
            game.Run(1);
        }
        return places;
    }

    private static string GetPath(SceneObject? place) => place == null ? "" : $"{GetPath(place.Parent)}/{place.Name}";
}
