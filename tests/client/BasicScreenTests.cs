using Engine.Tests;

namespace Taloran.Client.Tests;

[Collection("Pictures")]
public sealed class BasicScreenTests(StudioFixture studio)
{
    [Fact]
    public void The_game_opens_with_a_tip_while_it_loads()
    {
        using var game = new TestGame();
        var loaded = 0;
        game.App.Loaded += () => loaded++;

        game.Run(0.65);
        game.TakePictures(studio);
        Assert.Equal(0, loaded);
        game.Run(1);

        Assert.Equal(1, loaded);
    }

    [Fact]
    public void A_message_with_two_answers()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var popup = game.App.BasicVcFactory.CreateGenericPopupViewController();
        popup.Setup("GIVE UP?", "Your castle falls at once and you lose trophies.");
        popup.SetupTwoButtons("KEEP FIGHTING", null, "GIVE UP", null);
        popup.PresentOver(game.Wireframe.CurrentViewController!);
        game.Run(0.5);

        game.TakePictures(studio);
    }
}
