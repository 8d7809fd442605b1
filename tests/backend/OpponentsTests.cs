using Taloran.Backend.Matchmaking;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Profile = Taloran.Shared.Protos.Profile;

namespace Taloran.Backend.Tests;

public class OpponentsTests
{
    [Theory]
    [InlineData(0, new[] { "swordsman 1", "archer 1", "spearman 1", "catapult 1", "watchtower 1" })]
    [InlineData(700, new[] { "swordsman 4", "archer 2", "outrider 1", "ballista 2", "sapper 1", "spearman 3" })]
    [InlineData(9000, new[] { "swordsman 13", "archer 13", "outrider 11", "ballista 11", "sapper 9", "champion 4" })]
    public void Bots_bring_as_many_cards_as_the_player_and_at_the_same_levels(int score, string[] deck)
    {
        var player = new Profile { Score = score, Deck = { deck.Select(static card => new Profile.Types.Card { Id = card.Split(' ')[0], Level = int.Parse(card.Split(' ')[1]) }) } };
        var opponents = new Opponents(TestPlayer.Economy, TestServer.Game.Value, new Random(7));

        var bots = Enumerable.Range(0, 200).Select(_ => opponents.Create(player)).ToList();

        Assert.All(bots, bot =>
        {
            Assert.Equal(See(player), See(bot));
            Assert.All(bot.Deck, static card => Assert.InRange(card.Level, 1, 13));
            Assert.Contains(bot.Deck, static card => TestServer.Game.Value.CardDataset.Map[card.Id] is BarrackCardData { Data.RequiredTier: Tier.Tier1 });
        });
        var known = TestPlayer.Economy.GetCards(TestPlayer.Economy.GetArena(score)).Where(card => TestPlayer.Config.CardCollectionConfig.GetDisplayableLevel(card, 1) <= See(player).Max());
        Assert.Equal(known.Order(), bots.SelectMany(static bot => bot.Deck).Select(static card => card.Id).Distinct().Order());
    }

    private static IEnumerable<int> See(Profile profile) =>
        profile.Deck.Select(static card => TestPlayer.Config.CardCollectionConfig.GetDisplayableLevel(card.Id, card.Level)).Order();
}
