/*
 * Checks how CardRules.Distribute splits a number of copies among cards. The one theory turns each
 * list of missing copies into a minimal configuration and player collection, runs the distribution
 * and compares the result, including its order, as text such as "b5 c7".
 */
using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Protocol.Tests;

public sealed class CardRulesTests
{
    /// <summary>
    /// A missing count of 0 means the card is complete. With 0, 5, 90 missing and 12 copies for one
    /// card, b takes its 5 and the remaining 7 go to c, so more cards than requested can appear.
    /// </summary>
    [Theory]
    [InlineData("each card can use an equal share", new[] { 90, 90, 90, 90 }, 10, 3, "a4 b3 c3")]
    [InlineData("complete cards come last", new[] { 0, 0, 90 }, 12, 1, "c12")]
    [InlineData("a card that becomes complete leaves the rest to the next one", new[] { 0, 5, 90 }, 12, 1, "b5 c7")]
    [InlineData("or to the others", new[] { 2, 90, 90, 90 }, 12, 3, "a2 b5 c5")]
    [InlineData("the number of different cards is respected", new[] { 0, 5, 90 }, 12, 3, "b5 c6 a1")]
    [InlineData("no card needs any", new[] { 0, 0, 0, 0 }, 7, 3, "a3 b2 c2")]
    [InlineData("there are too few cards", new[] { 90 }, 7, 3, "a7")]
    [InlineData("there are no cards", new int[0], 7, 3, "")]
    public void Cards_that_need_copies_get_them_before_complete_ones(string reason, int[] missing, int copies, int different, string expected)
    {
        var upgrades = new JArray(
            new JObject { ["copies"] = 100, ["soft"] = 1, ["experience"] = 1 }, new JObject { ["copies"] = 500, ["soft"] = 1, ["experience"] = 1 });
        var ids = missing.Select(static (_, i) => $"{(char)('a' + i)}").ToArray();
        var config = new CardCollectionConfig();
        config.UpdateConfig(new JObject
        {
            ["cards"] = new JObject(ids.Select(static id => new JProperty(id, new JObject { ["rarity"] = 0 }))),
            ["rarities"] = new JArray(Enumerable.Repeat(new JObject { ["upgrades"] = upgrades }, 4)),
            ["softToHard"] = new JObject { ["min"] = 1, ["multiplier"] = 1, ["expMultiplier"] = 1 },
        });
        var rules = new CardRules(
            new PlayerConfig(),
            config,
            [.. ids.Zip(missing, static (id, count) => new Card { Id = id, Level = 1, Copies = 100 - count })],
            []);

        var distributed = rules.Distribute(ids, copies, different);

        // The reason is part of both tuples so that a failure names its case.
        Assert.Equal((reason, expected), (reason, string.Join(' ', distributed.Select(static card => $"{card.Id}{card.Copies}"))));
    }
}
