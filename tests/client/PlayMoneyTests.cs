using Engine.Interface;
using Engine.Tests;
using Qel.Modules.Device;

namespace Taloran.Client.Tests;

public sealed class PlayMoneyTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Theory]
    [InlineData("Pay", PlayMoneyAnswer.Paid)]
    [InlineData("Cancel", PlayMoneyAnswer.Cancelled)]
    [InlineData("Escape", PlayMoneyAnswer.Cancelled)]
    [InlineData(null, PlayMoneyAnswer.Cancelled)]
    public async Task Play_money_is_only_spent_if_the_player_confirms(string? button, PlayMoneyAnswer expected)
    {
        using var game = new TestGame();
        game.Run(0.1);
        var answer = game.Host.Service<PlayMoney>().Ask!(new PlayMoneyProduct("Pouch of Gems", 2.99m));
        game.Run(1);
        if (button == "Pay")
            game.TakePictures(studio);
        Assert.False(answer.IsCompleted);

        if (button == "Escape")
            game.Host.Interface.PressKey(button);
        else if (button != null)
            game.Tap(button);
        else
            game.Wireframe.DismissLoading();
        game.Run(1);
        Assert.Equal(expected, await answer);
    }

    [Fact]
    public async Task Player_is_told_how_much_play_money_is_missing_for_a_purchase()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var answer = game.Host.Service<PlayMoney>().Pay(new PlayMoneyProduct("Sack of Gems", 4.99m));
        game.Run(1);
        game.TakePictures(studio, "Purse_too_small", new(360, 420), new(540, 960));

        Assert.Contains("You need Play $1.99 more", game.Find("Message")!.Get<Text>()!.Content, StringComparison.Ordinal);
        game.Tap("OK");
        game.Run(1);
        Assert.Equal(PlayMoneyAnswer.Cancelled, await answer);
    }

    [Fact]
    public void Play_money_balance_limits_purchases_and_refills_weekly()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var pouch = new PlayMoneyProduct("Pouch", 0.99m);
        Assert.Equal(
            (PlayMoneyAnswer.Paid, PlayMoneyAnswer.Paid, PlayMoneyAnswer.Paid, PlayMoneyAnswer.Cancelled),
            (Pay(pouch), Pay(pouch), Pay(pouch), Pay(pouch)));

        game.Host.Advance(TimeSpan.FromDays(7).TotalSeconds);

        Assert.Equal((PlayMoneyAnswer.Cancelled, PlayMoneyAnswer.Paid), (Pay(new("Pack", 2.99m)), Pay(pouch)));

        // A payment made while the clock was ahead does not block others for years.
        var tenYears = TimeSpan.FromDays(3650).TotalSeconds;
        game.Sleep(tenYears);
        Assert.Equal(PlayMoneyAnswer.Paid, Pay(new("Castle", 400)));
        game.Sleep(-tenYears);
        Assert.Equal(PlayMoneyAnswer.Cancelled, Pay(pouch));
        game.Host.Advance(TimeSpan.FromDays(7).TotalSeconds);
        Assert.Equal(PlayMoneyAnswer.Paid, Pay(pouch));

        PlayMoneyAnswer Pay(PlayMoneyProduct product)
        {
            var answer = game.Host.Service<PlayMoney>().Pay(product);
            game.Run(1);
            game.Tap(game.Find("Pay") == null ? "OK" : "Pay");
            game.Run(1);
            return answer.Result;
        }
    }
}
