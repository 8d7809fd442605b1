using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Data;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

public sealed class BattleRewardTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    private const GameplayResult V = GameplayResult.Victory;
    private const GameplayResult D = GameplayResult.Defeat;
    private const GameplayResult X = GameplayResult.Draw;

    [Theory]
    [InlineData(0, V)]
    [InlineData(1, V, V)]
    [InlineData(1, V, X, V)]
    [InlineData(2, V, V, V, V)]
    [InlineData(0, V, V, D, V)]
    [InlineData(4, V, V, V, V, V, V, V, V, V, V)]
    public void Bots_get_stronger_after_two_victories_in_a_row_but_weaker_after_a_defeat(int level, params GameplayResult[] results)
    {
        using var game = new TestGame();
        foreach (var result in results)
            BotLevelEstimator.UpdateDifficultyLevel(result);

        Assert.Equal((BotProfile.DifficultyLevel)level, BotLevelEstimator.GlobalDifficultyLevel);
    }

    [Fact]
    public void Results_screen_shows_trophies_gems_a_chest_and_a_card()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var results = new ResultsViewController(TestGame.Library.Template("ResultsView"));
        results.SetupResult(GameplayResult.Victory);
        results.PresentOver(game.Wireframe.CurrentViewController!);
        var wordiest = TestField.Game.CardDataset.Where(static card => card.Selectable).MaxBy(static card => card.CardDescription.Length)!;
        var chest = ClientDatasets.Instance.Chests.MaxBy(static chest => chest.ChestName.Length)!;

        results.SetupReward(25, 0, 2, slotsFull: false, chest, wordiest, limited: true);
        game.Run(1.5);

        game.TakeScreenPictures(studio, "results_victory");
        Assert.All(["+25", "+2", chest.ChestName, wordiest.CardName], reward => Assert.NotNull(game.Find(reward)));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Results_screen_ignores_taps_right_after_it_opens()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var results = new ResultsViewController(TestGame.Library.Template("ResultsView"));
        var closed = 0;
        results.OnMenuAction += () => closed++;
        results.SetupResult(V);
        results.SetupReward(null, null, null, slotsFull: false, null, null);
        results.PresentOver(game.Wireframe.CurrentViewController!);
        game.Run(0.8);

        game.Tap("CONTINUE");
        game.Host.Interface.PressKey("Enter");
        game.Run(1);
        Assert.Equal(0, closed);

        game.Tap("CONTINUE");
        game.Run(1);
        Assert.Equal(1, closed);
    }

    [Theory]
    [InlineData(V, false)]
    [InlineData(D, true)]
    public void Results_screen_shows_a_tip_only_after_a_defeat(GameplayResult result, bool showsTip)
    {
        using var game = new TestGame();
        game.Run(0.1);
        var results = new ResultsViewController(TestGame.Library.Template("ResultsView"));

        results.SetupResult(result);
        results.SetupReward(-20, null, null, slotsFull: false, null, null);
        results.PresentOver(game.Wireframe.CurrentViewController!);
        game.Run(1.5);

        Assert.Equal(showsTip, game.Find("Advice") != null);
        game.TakePictures(studio, $"results_{result}");
    }

    [Theory]
    [InlineData(25, 10, false, "+25", "+10")]
    [InlineData(25, 0, true, "+25", "daily limit reached")]
    [InlineData(0, null, true, null, "daily limit reached")]
    [InlineData(25, 0, false, "+25", null)]
    [InlineData(-12, 0, false, "-12", null)]
    [InlineData(0, 0, false, null, null)]
    public void Results_screen_hides_rewards_of_zero_but_mentions_the_daily_limit(int score, int? soft, bool limited, string? trophies, string? coins)
    {
        using var game = new TestGame();
        game.Run(0.1);
        var results = new ResultsViewController(TestGame.Library.Template("ResultsView"));
        results.SetupResult(GameplayResult.Victory);
        results.PresentOver(game.Wireframe.CurrentViewController!);
        Assert.NotNull(game.Find("Waiting"));

        results.SetupReward(score, soft, null, slotsFull: false, null, null, limited);

        Assert.Null(game.Find("Waiting"));
        foreach (var (panel, text) in new[] { ("Trophies", trophies), ("Coins", coins) })
            Assert.Equal(text, game.Find(panel)?.GetBelow<Text>()?.Content);
    }
}
