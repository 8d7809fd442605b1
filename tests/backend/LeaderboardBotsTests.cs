using Taloran.Backend.Accounts;

namespace Taloran.Backend.Tests;

public sealed class LeaderboardBotsTests
{
    // What a very active player scores in a week, a month, half a year and a year.
    [Theory]
    [InlineData(1_400, 0.5, 0.8)]
    [InlineData(6_000, 0.3, 0.5)]
    [InlineData(36_000, 0.05, 0.2)]
    [InlineData(73_000, 0, 0)]
    public void Country_leaderboards_have_bots_to_overtake_for_about_a_year(int score, double minShare, double maxShare)
    {
        foreach (var country in NameGenerator.Locales)
        {
            var bots = new LeaderboardBots(TestPlayer.Economy).GetByCountry(country).ToList();

            Assert.InRange(bots.Count(bot => bot.Score > score), minShare * LeaderboardBots.PerCountry, maxShare * LeaderboardBots.PerCountry);
            Assert.Equal(bots.Select(static bot => bot.Score).OrderDescending(), bots.Select(static bot => bot.Score));
            // The best bot has the highest level that players can reach.
            Assert.Equal(12, bots[0].Level);
        }
    }
}
