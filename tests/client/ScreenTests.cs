using Engine.Graphics;
using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Tests;

public sealed class ScreenTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    /// <summary>The environment variable TALORAN_SCREEN selects the screen by the name of its view.</summary>
    [Fact]
    public void A_screen_can_be_looked_at_by_itself()
    {
        var wanted = Environment.GetEnvironmentVariable("TALORAN_SCREEN") ?? "StoreView";
        using var game = new TestGame();
        var screens = AllScreens.Of(game, game.EnterHome(TestAccount.CreateRich));

        screens.Single(screen => screen.Name == wanted).Open();
        game.Run(2);
        game.TakeScreenPictures(studio, wanted);

        Assert.Contains(game.FindAll<View>(), view => view.GetType().Name.Equals(wanted, StringComparison.OrdinalIgnoreCase));
    }

    [Fact]
    public void All_buttons_have_a_click_sound()
    {
        using var game = new TestGame();
        foreach (var screen in AllScreens.Of(game, game.EnterHome(TestAccount.CreateRich)))
        {
            screen.Open();
            game.Run(0.5);
            // The area around a popup ("Fog") needs no click sound. A tap on it closes the popup, which has its own sound.
            Assert.All(
                game.FindAll<Button>().Where(static button => button.Object.Name != "Fog"),
                static button => Assert.True(button.Get<UIButton>() != null, button.Object.Name));
            screen.Close();
            game.Run(0.5);
        }
    }

    [Fact]
    public void Idle_screens_allocate_no_memory_in_most_frames()
    {
        using var game = new TestGame();
        var drawList = new DrawList();
        foreach (var screen in AllScreens.Of(game, game.EnterHome(TestAccount.CreateRich)))
        {
            screen.Open();
            game.Run(4);

            // Some frames may allocate memory, for example to update a countdown.
            Assert.True(Enumerable.Range(0, 30).Count(_ => Measure() == 0) > 15, screen.Name);
            screen.Close();
            game.Run(1);
        }

        long Measure()
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            game.Host.Advance(1 / 60.0);
            game.Host.Draw(drawList);
            return GC.GetAllocatedBytesForCurrentThread() - before;
        }
    }
}
