using Engine.Tests;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Tests;

public sealed class ScreenTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    /// <summary>TALORAN_SCREEN tells which one, by the name of its view.</summary>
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
}
