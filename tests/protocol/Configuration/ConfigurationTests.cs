/*
 * Tests how the economy configuration is read and what prices, levels and arenas are calculated
 * from it. The first tests build small configurations from inline JSON or constructors, so their
 * expected numbers can be worked out by hand. The later ones load TestContent.Configuration and
 * check relations between its values, such as worth per gem. They therefore fail when the content
 * is edited inconsistently, even if the code is unchanged.
 */
using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Protocol.Tests.Configuration;

public sealed class ConfigurationTests
{
    [Fact]
    public void Json_values_are_converted_to_the_requested_type()
    {
        // Json.NET turns ISO date strings into date values by default, so the date shows that the
        // text survives unaltered. An explicit null counts as absent for GetWithDefault, and
        // ToJson returns null for a document whose root is an array.
        var json = """{"whole": 3, "part": 2.5, "date": "2020-01-02T03:04:05Z", "none": null}""".ToJson()!;

        Assert.Equal(3f, json.Get<float>("whole"));
        Assert.Equal(2, json.Get<int>("part"));
        Assert.Equal("2020-01-02T03:04:05Z", json.Get<string>("date"));
        Assert.Equal(9, json.GetWithDefault("none", 9));
        Assert.Equal("Key [x] not present on JSON", Assert.Throws<KeyNotFoundException>(() => json.Get<int>("x")).Message);
        Assert.Null("[1]".ToJson());
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(1000, 21)]
    public void Amount_of_coins_is_converted_to_a_price_in_gems(int soft, int hard) =>
        Assert.Equal(hard, new SoftToHardConverter(1, 1, 1).Evaluate(soft));

    /// <summary>
    /// Even no waiting time costs 1 gem, and the price rises as soon as 60 seconds are exceeded,
    /// not at 60 itself.
    /// </summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(60, 1)]
    [InlineData(61, 2)]
    public void Waiting_time_is_converted_to_a_price_in_gems(int seconds, int hard) =>
        Assert.Equal(hard, new TimeToHardConverter(1, 0, 1, 60).Evaluate(seconds));

    [Fact]
    public void Player_level_depends_on_experience_and_arena_on_score()
    {
        // The experience of a level is the amount needed on top of the previous one: level 2
        // starts at 100 and level 3 at 100 + 200 = 300. So 150 is level 2 with 50 of 200, and 301
        // is level 3 with 1 and no next goal.
        var config = new PlayerConfig();
        config.UpdateConfig(
            "{ 'levels': [{ 'experience': 0 }, { 'experience': 100 }, { 'experience': 200 }] }".ToJson()!,
            JArray.Parse("[{ 'score': 10, 'unlocks': [] }, { 'score': 50, 'unlocks': [] }, { 'score': 50, 'unlocks': [] }]"));

        // The document sets neither value, so these are the defaults.
        Assert.Equal((6, 1), (config.MaxDeckSize, config.MaxNameChanges));
        Assert.Equal(new PlayerLevelStatus(2, 50, 200), config.GetPlayerLevel(150));
        Assert.Equal(new PlayerLevelStatus(3, 1, 0), config.GetPlayerLevel(301));
        // A score below the first arena gives -1. Where two arenas share a score, the later one
        // wins, so 50 gives 3.
        Assert.Equal([-1, 1, 3], new[] { 9, 49, 50 }.Select(config.GetArenaByScore));
        Assert.Null(config.GetArenaData(4));
    }

    [Fact]
    public void Invalid_document_does_not_change_the_configuration()
    {
        var config = new StoreConfig();
        config.UpdateConfig(
            "{ 'direct': {}, 'offers': { 'cards': { 'prices': [10] } }, 'iap': { 'gems': [{ 'currency': { 'type': 'hard' }, 'quantity': 80 }] } }".ToJson()!);

        // This document lacks only the currency. The pack from the first update must still be
        // there after the exception, so a failed update may not leave partly replaced data behind.
        Assert.ThrowsAny<Exception>(() =>
            config.UpdateConfig("{ 'direct': {}, 'offers': { 'cards': { 'prices': [10] } }, 'iap': { 'gems': [{ 'quantity': 80 }] } }".ToJson()!));

        Assert.Equal("gems", config.HardCurrencyOnSale.Single().ProductId);
    }

    [Fact]
    public void Store_price_rises_with_each_purchase() =>
        Assert.Equal(400, new OrderPrice(100, 0, Stock: 2, MaxStock: 5).SoftPrice);

    [Fact]
    public void Store_price_of_the_last_configured_arena_applies_to_all_later_arenas()
    {
        var order = new OrderData("cards", [new OrderPrice(1, 0), new OrderPrice(100, 0)], []);

        Assert.Equal(100, order.GetPrice(7).SoftPrice);
    }

    [Fact]
    public void Dearer_chests_give_no_fewer_cards_per_gem_than_cheaper_ones()
    {
        var config = TestContent.Configuration;
        foreach (var arena in config.PlayerConfig.Arenas.Select(static arena => arena.Number))
        {
            // The kinds must stay in order of rising price, because each is compared only with its
            // neighbour.
            var worth = new[] { "gold", "great", "magical" }.Select(kind =>
            {
                var (chest, price) = (config.ChestConfig.GetChest(kind, arena)!, config.StoreConfig.GetOrder($"chest_{kind}")!.GetPrice(arena).HardPrice);
                return (Cards: (double)chest.TotalCards / price, Coins: (double)chest.SoftReward.Min / price);
            }).ToArray();
            // Cards per gem may not drop at all, while coins per gem may drop by 1 percent.
            Assert.All(worth.Zip(worth.Skip(1)), pair =>
                Assert.True(pair.Second.Cards >= pair.First.Cards && pair.Second.Coins >= pair.First.Coins * 0.99, $"arena {arena}: {pair}"));
        }
    }

    [Fact]
    public void Coin_packs_cost_no_more_than_replacing_missing_coins_with_gems()
    {
        var config = TestContent.Configuration;
        Assert.All(config.StoreConfig.SoftCurrencyOnSale, pack =>
            Assert.InRange(pack.GetPrice(1).HardPrice, 1, config.CardCollectionConfig.ConvertSoftToHard(pack.Items[0].Amount)));
    }

    [Fact]
    public void Economy_configuration_is_consistent_and_matches_the_games_cards()
    {
        var config = TestContent.Configuration;
        var cards = TestContent.Game.CardDataset.OfType<BuildingCardData>().Where(static card => !card.Exclude).ToArray();
        var unlocked = config.PlayerConfig.Arenas.SelectMany(static arena => arena.CardsUnlocked).ToArray();

        // Sorting without removing duplicates makes a missing, extra or repeated card fail, as
        // well as a wrong rarity.
        Assert.Equal(cards.Select(static card => (card.Key, card.CardRarity)).Order(), config.CardCollectionConfig.GetAllCardIds()
            .Select(id => (id, config.CardCollectionConfig.GetCardRarityById(id))).Order());
        Assert.Equal(cards.Where(static card => card.Selectable).Select(static card => card.Key).Order(), unlocked.Order());
        Assert.Equal(0, config.PlayerConfig.Arenas[0].MinScore);
        // Scores must rise strictly, since an arena with the same score as the next could never be
        // chosen by score.
        Assert.True(config.PlayerConfig.Arenas.Zip(config.PlayerConfig.Arenas.Skip(1)).All(static pair => pair.First.MinScore < pair.Second.MinScore));
        Assert.Equal(1, config.PlayerConfig.GetPlayerLevel(0).CurrentLevel);
        foreach (var arena in config.PlayerConfig.Arenas)
        {
            foreach (var kind in (string[])["free", "victory", "silver", "gold", "great", "magical"])
            {
                // The rules use the unlock time from arena 1 for all chests, but screens show the time from the chest's own arena. Both
                // must be the same.
                Assert.Equal(config.ChestConfig.GetChest(kind, 1)!.DelayToOpen, config.ChestConfig.GetChest(kind, arena.Number)!.DelayToOpen);
            }
        }
        // This is the lowest whole number of points at which the bank can be opened, and even then
        // it must contain a common reward.
        foreach (var piggy in config.PiggyBankConfig.PiggyConfigs.Values)
            Assert.True(piggy.GetReward("common", (int)MathF.Ceiling(piggy.MaxPoints * config.PiggyBankConfig.MinimumFactorToOpen)) > 0);
        Assert.Equal(Enumerable.Range(1, config.PiggyBankConfig.PiggyConfigs.Count), config.PiggyBankConfig.PiggyConfigs.Keys.Order());
    }
}
