using Engine.Tests;
using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Tests;

public sealed class EndingTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Battle_screen_explains_a_draw_when_time_is_up()
    {
        using var game = TestSandbox.StartAlone(swordsmen: 4);
        game.SetDuration(64);
        game.RunUntil(() => game.Find("When time is up, more land wins.") != null, within: 8);
        game.TakePictures(studio, "ending_minute", new(540, 960), new(1280, 720));
        game.SetDuration(8);

        game.RunUntil(() => game.Find("Both players have the same number of territories") != null, within: 8);
        game.Run(1.5);
        game.TakeScreenPictures(studio, "ending_time_out");
        game.RunUntil(() => game.Find("CONTINUE") != null, within: 4);

        game.Run(1.5);
        game.TakeScreenPictures(studio, "ending_draw");
        Assert.Null(game.Find("ConnectionWarning"));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Castle_is_shown_in_ruins_after_a_surrender()
    {
        using var game = TestSandbox.StartAlone(swordsmen: 4);
        game.Tap("GiveUp");
        game.Run(0.5);
        game.TakeScreenPictures(studio, "ending_give_up");

        game.Tap("Yes");
        game.Run(1.9);

        game.TakeScreenPictures(studio, "ending_surrender");
        Assert.Equal(2, game.State.FindCastle(Team.Home)!.GetComponent<CastleController>()!.Damage);
        Assert.Empty(game.Errors);
    }
}
