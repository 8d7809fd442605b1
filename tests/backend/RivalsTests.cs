using Taloran.Backend.Accounts;

namespace Taloran.Backend.Tests;

public sealed class RivalsTests
{
    // Trophies after a week, a month and half a year of many battles, and after a year.
    [Theory]
    [InlineData(1_400, 0.5, 0.8)]
    [InlineData(6_000, 0.3, 0.5)]
    [InlineData(36_000, 0.05, 0.2)]
    [InlineData(73_000, 0, 0)]
    public void Players_have_rivals_to_overtake_for_a_year(int score, double least, double most)
    {
        foreach (var country in Names.Locales)
        {
            var rivals = new Rivals(TestPlayer.Economy).GetCountry(country).ToList();

            Assert.InRange(rivals.Count(rival => rival.Score > score), least * Rivals.Count, most * Rivals.Count);
            Assert.Equal(rivals.Select(static rival => rival.Score).OrderDescending(), rivals.Select(static rival => rival.Score));
            // Nobody is at a level that players cannot reach.
            Assert.Equal(12, rivals[0].Level);
        }
    }
}
