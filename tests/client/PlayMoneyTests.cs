using Engine.Tests;
using Qel.Modules.Device;

namespace Taloran.Client.Tests;

public sealed class PlayMoneyTests(StudioFixture studio) : IClassFixture<StudioFixture>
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

    [Fact]
    public void A_purse_pays_what_is_in_it_and_fills_week_by_week()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var pouch = new PlayMoneyProduct("Pouch", 0.99m);
        Assert.Equal((PlayMoneyAnswer.Paid, PlayMoneyAnswer.Paid, PlayMoneyAnswer.Paid, PlayMoneyAnswer.Declined), (Pay(pouch), Pay(pouch), Pay(pouch), Pay(pouch)));

        game.Host.Advance(TimeSpan.FromDays(7).TotalSeconds);

        Assert.Equal((PlayMoneyAnswer.Declined, PlayMoneyAnswer.Paid), (Pay(new("Pack", 2.99m)), Pay(pouch)));

        // What was spent while the clock ran ahead is not owed for years.
        var tenYears = TimeSpan.FromDays(3650).TotalSeconds;
        game.Sleep(tenYears);
        Assert.Equal(PlayMoneyAnswer.Paid, Pay(new("Castle", 400)));
        game.Sleep(-tenYears);
        Assert.Equal(PlayMoneyAnswer.Declined, Pay(pouch));
        game.Host.Advance(TimeSpan.FromDays(7).TotalSeconds);
        Assert.Equal(PlayMoneyAnswer.Paid, Pay(pouch));

        PlayMoneyAnswer Pay(PlayMoneyProduct product)
        {
            var answer = game.Host.Service<PlayMoney>().Pay(product);
            game.Run(1);
            game.Tap("Pay");
            game.Run(1);
            return answer.Result;
        }
    }
}
