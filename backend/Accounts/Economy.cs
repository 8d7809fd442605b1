using Google.Protobuf;
using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;

namespace Taloran.Backend.Accounts;

/// <summary>The documents of the economy, with what only servers read in them.</summary>
public sealed class Economy
{
    private readonly Offer[] _deals;
    private readonly Offer _arenaPack;
    private readonly int _cardOfferCount;
    private readonly int[] _cardStocks;
    private readonly MinMax _scoreWon;
    private readonly int _scoreLost;
    private readonly MinMax _softWon;
    private readonly KeyValuePair<string, int>[] _chestWeights;
    private readonly Dictionary<string, int> _stacksByChest;

    public Economy(DocumentStore documents)
    {
        Documents = documents;
        Config.Update(documents.Read);
        var offers = documents.Read("store").Get<JObject>("offers")!;
        var cards = offers.Get<JObject>("cards")!;
        (_cardOfferCount, _cardStocks) = (cards.Get<int>("count"), cards.Get<int[]>("stocks")!);
        _deals = [.. offers.Get<JObject[]>("deals")!.Select(ReadOffer)];
        _arenaPack = ReadOffer(offers.Get<JObject>("arena")!);
        var match = documents.Read("match");
        (_scoreWon, _scoreLost, _softWon) = (match.Get<MinMax>("scoreWon"), match.Get<int>("scoreLost"), match.Get<MinMax>(Currencies.Soft));
        _chestWeights = [.. match.Get<Dictionary<string, int>>("chests")!];
        _stacksByChest = documents.Read("reward").Get<JObject[]>("arenas")![0].Get<JObject>("chests")!.Properties()
            .ToDictionary(static chest => chest.Name, static chest => ((JObject)chest.Value).GetWithDefault("stacks", 0));
    }

    public DocumentStore Documents { get; }

    public ConfigCollection Config { get; } = new();

    /// <summary>All that can be the deal of a day.</summary>
    public IEnumerable<Offer> Deals => _deals.Select(static deal => deal.Clone());

    public IEnumerable<string> BattleChestTypes => _chestWeights.Select(static chest => chest.Key);

    /// <summary>The arena that a score opens, at least the first.</summary>
    public int GetArena(int score) => Math.Max(1, Config.PlayerConfig.GetArenaByScore(score));

    /// <summary>What a victory brings: some score and coins, and a chest.</summary>
    /// <param name="victories">How many came before it that brought a chest.</param>
    public Shared.Protos.Reward RollVictoryReward(Random random, int victories) => new()
    {
        ScoreWon = Roll(random, _scoreWon),
        Soft = Roll(random, _softWon),
        Chest = new Shared.Protos.Reward.Types.Chest { Category = ChestCategories.Match, Type = GetChestType(victories) },
    };

    /// <summary>By how much a defeat changes a score.</summary>
    public int GetDefeatScoreChange(int score) => -Math.Min(score, _scoreLost);

    /// <summary>What is in a chest: as many cards of each rarity as it promises and now and then one more, the rest common.</summary>
    /// <param name="ownedCards">The cards of the player who opens it.</param>
    /// <param name="unsupportedCards">The cards that the player's game could not show.</param>
    public OpenChestResponse RollLoot(Random random, CardRules ownedCards, IReadOnlySet<string> unsupportedCards, string type, int arena)
    {
        var chest = Config.ChestConfig.GetChest(type, arena) ?? Config.ChestConfig.GetChest(type, 1) ?? throw ApiException.NotFound($"There is no chest {type}.");
        var loot = new OpenChestResponse { Soft = Roll(random, chest.SoftReward), Hard = Roll(random, chest.HardReward) };
        var left = chest.TotalCards;
        for (var rarity = CardRarity.Legendary; rarity > CardRarity.Common; rarity--)
        {
            if (chest.RarityProbabilities?[(int)rarity] is not (> 0 and var chance))
                continue;
            var count = chest.GetGuaranteedCards((int)rarity) + (random.Next(chance) < chest.TotalCards % chance ? 1 : 0);
            var cards = RollCards(random, ownedCards, unsupportedCards, arena, rarity, Math.Min(left, count), 1);
            loot.Cards.Add(cards);
            left -= cards.Sum(static card => card.Copies);
        }
        loot.Cards.Add(RollCards(random, ownedCards, unsupportedCards, arena, CardRarity.Common, left, _stacksByChest.GetValueOrDefault(type) is > 0 and var stacks ? stacks : 3));
        return loot;
    }

    /// <summary>Cards of one rarity, in as many different stacks as there can be.</summary>
    public IReadOnlyList<OpenChestResponse.Types.Card> RollCards(Random random, CardRules ownedCards, IReadOnlySet<string> unsupportedCards, int arena, CardRarity rarity, int count, int stacks)
    {
        // Falls back to the next arena that has such a card: what a screen has promised must be there.
        var cards = Enumerable.Range(arena, Math.Max(1, Config.PlayerConfig.NumberOfArenas - arena + 1))
            .Select(next => GetCards(next, unsupportedCards).Where(card => Config.CardCollectionConfig.GetCardRarityById(card) == rarity).ToArray())
            .FirstOrDefault(static found => found.Length > 0, []);
        if (count > 0)
            random.Shuffle(cards);
        return ownedCards.Distribute(cards, count, stacks);
    }

    /// <summary>The cards that chests hold in an arena.</summary>
    /// <param name="unsupportedCards">Cards to leave out.</param>
    public IEnumerable<string> GetCards(int arena, IReadOnlySet<string>? unsupportedCards = null) =>
        Config.PlayerConfig.GetCards(arena).Where(card => unsupportedCards?.Contains(card) != true);

    /// <summary>Today's cards, one for each stall and no card twice.</summary>
    /// <param name="isComplete">Whether a player has no use for further copies of a card. Those only fill stalls that would be empty.</param>
    public IEnumerable<Offer> RollCardOffers(Random random, int arena, IReadOnlySet<string> unsupportedCards, Func<string, bool> isComplete)
    {
        var cards = GetCards(arena, unsupportedCards).Where(CanOfferCard).ToArray();
        random.Shuffle(cards);
        return cards.OrderBy(isComplete).Take(_cardOfferCount).Select(CreateCardOffer);
    }

    public Offer RollDeal(Random random) => _deals[random.Next(_deals.Length)].Clone();

    /// <summary>Whether a card or deal of the day is still sold, at the price at which it was offered.</summary>
    public bool IsStillSold(Offer offer)
    {
        var original = offer.Clone();
        (original.Stock, original.Bought) = (offer.Stock + offer.Bought, 0);
        return _deals.Contains(original) || (CanOfferCard(offer.Id) && original.Equals(CreateCardOffer(offer.Id)));
    }

    public Offer CreateArenaPack(int arena)
    {
        var pack = _arenaPack.Clone();
        pack.Id += "." + arena;
        return pack;
    }

    /// <summary>The pack that is sold as a product, also when its offer has ended while it was being paid; null for other products.</summary>
    public Offer? FindArenaPack(string productId, int arena) => _arenaPack.Payment.Iap.ProductId == productId ? CreateArenaPack(arena) : null;

    private bool CanOfferCard(string card) => Config.CardCollectionConfig.GetCardRarityById(card) is >= 0 and var rarity && (int)rarity < _cardStocks.Length;

    private Offer CreateCardOffer(string card)
    {
        var rarity = (int)Config.CardCollectionConfig.GetCardRarityById(card);
        return new Offer
        {
            Id = card,
            Name = card,
            Stock = _cardStocks[rarity],
            Items = { new Item { Selector = "card", Quantity = 1, Card = new Item.Types.Card { Id = card } } },
            Payment = new Payment { Selector = "direct", Value = 1, Direct = new Payment.Types.Direct { Currency = Currencies.Soft, Quantity = Config.StoreConfig.CardPrices[rarity] } },
        };
    }

    private static int Roll(Random random, MinMax range) => random.Next(range.Min, range.Max + 1);

    private static Offer ReadOffer(JObject json) => JsonParser.Default.Parse<Offer>(json.ToString());

    /// <summary>
    /// Low-discrepancy sequence: kinds of chests come as often as their weights say, but evenly spread, so that nobody
    /// wins ten wooden ones in a row. A new player's third victory brings the first better one.
    /// </summary>
    private string GetChestType(int victories)
    {
        const double Start = 0.64, GoldenRatio = 0.6180339887498949;
        var left = (Start + victories * GoldenRatio) % 1 * _chestWeights.Sum(static chest => chest.Value);
        return _chestWeights.First(chest => (left -= chest.Value) < 0).Key;
    }
}
