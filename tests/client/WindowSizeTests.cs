using System.Numerics;
using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Tests;

public sealed class WindowSizeTests
{
    private static readonly Vector2 Small = new(360, 640);
    private static readonly Vector2 Large = new(1280, 720);

    [Fact]
    public void Open_screens_adapt_fully_when_the_window_is_enlarged()
    {
        var (found, expected) = (MeasureScreens(openedIn: Small), MeasureScreens(openedIn: Large));

        Assert.Equal(("", expected.Count), (string.Join('\n', found.Except(expected)), found.Count));
    }

    /// <summary>
    /// Opens each screen in a window of the given size, then makes the window large and returns the positions of all elements.
    /// </summary>
    private static List<string> MeasureScreens(Vector2 openedIn)
    {
        using var game = new TestGame();
        game.Host.Display.Resize(openedIn);
        var account = game.EnterHome(TestAccount.CreateRich);
        var (bank, positions) = (account.Caches.PiggyBankCache, new List<string>());
        foreach (var screen in AllScreens.Of(game, account))
        {
            game.Host.Display.Resize(openedIn);
            screen.Open();
            game.Run(1);
            game.Host.Display.Resize(Large);
            // The piggy bank slides in, shows its new points and slides out again.
            bank.Reset();
            bank.AddPoints("magical");
            game.Run(5);
            positions.AddRange(game.FindAll<Graphic>().Select(graphic => $"{screen.Name}: {GetPath(graphic.Object)} at {graphic.Rectangle.Bounds.Centre:0}"));
            screen.Close();
            game.Run(1);
        }
        return positions;
    }

    private static string GetPath(SceneObject? node) => node == null ? "" : $"{GetPath(node.Parent)}/{node.Name}";
}
