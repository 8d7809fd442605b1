using Engine.Tests;
using Qel.Modules.Device;

namespace Taloran.Client.Tests;

[Collection("Pictures")]
public sealed class PlayMoneyTests(StudioFixture studio)
{
    [Theory]
    [InlineData("Pay", PlayMoneyAnswer.Paid)]
    [InlineData("Cancel", PlayMoneyAnswer.Cancelled)]
    [InlineData(null, PlayMoneyAnswer.Cancelled)]
    public async Task Players_know_that_they_pay_with_play_money(string? button, PlayMoneyAnswer expected)
    {
        using var game = new TestGame();
        game.Run(0.1);
        var answer = game.Host.Service<PlayMoney>().Ask!("Pouch of Gems", "Play $4.99");
        game.Run(1);
        if (button == "Pay")
            game.TakePictures(studio);
        Assert.False(answer.IsCompleted);

        if (button != null)
            game.Tap(button);
        else
            game.Wireframe.DismissLoading();
        game.Run(1);
        Assert.Equal(expected, await answer);
    }
}
