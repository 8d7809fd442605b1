using Google.Protobuf;
using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;

namespace Taloran.Backend.Accounts;

/// <summary>The economy documents, including the values that only servers use.</summary>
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

    /// <summary>All offers that can be the deal of the day.</summary>
    public IEnumerable<Offer> Deals => _deals.Select(static deal => deal.Clone());

    public IEnumerable<string> BattleChestTypes => _chestWeights.Select(static chest => chest.Key);

    /// <summary>Returns the number of the arena for a score. The first arena is 1.</summary>
    public int GetArena(int score) => Math.Max(1, Config.PlayerConfig.GetArenaByScore(score));

    /// <summary>Returns the reward for a victory: random amounts of score and coins, and a chest.</summary>
    /// <param name="victories">The number of earlier victories whose reward included a chest.</param>
    public Shared.Protos.Reward RollVictoryReward(Random random, int victories) => new()
    {
        ScoreWon = Roll(random, _scoreWon),
        Soft = Roll(random, _softWon),
        Chest = new Shared.Protos.Reward.Types.Chest { Category = ChestCategories.Match, Type = GetChestType(victories) },
    };

    /// <summary>Returns how much a defeat changes the given score, as a negative number or 0.</summary>
    public int GetDefeatScoreChange(int score) => -Math.Min(score, _scoreLost);

    /// <summary>
    /// Returns random contents for a chest: coins, gems and cards. Each rarity has a guaranteed number of cards and a chance of one
    /// more. The remaining cards are common.
    /// </summary>
    /// <param name="ownedCards">The cards of the player who opens the chest.</param>
    /// <param name="unsupportedCards">Cards that the player's client cannot show.</param>
    public OpenChestResponse RollLoot(Random random, CardRules ownedCards, IReadOnlySet<string> unsupportedCards, string type, int arena)
    {
        var chest = Config.ChestConfig.GetChest(type, arena) ?? Config.ChestConfig.GetChest(type, 1)
            ?? throw ApiException.NotFound($"There is no chest {type}.");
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
        var commonStacks = _stacksByChest.GetValueOrDefault(type) is > 0 and var stacks ? stacks : 3;
        loot.Cards.Add(RollCards(random, ownedCards, unsupportedCards, arena, CardRarity.Common, left, commonStacks));
        return loot;
    }

    /// <summary>Returns copies of random cards of one rarity.</summary>
    /// <param name="stacks">The minimum number of different cards, if there are enough.</param>
    public IReadOnlyList<OpenChestResponse.Types.Card> RollCards(
        Random random, CardRules ownedCards, IReadOnlySet<string> unsupportedCards, int arena, CardRarity rarity, int count, int stacks)
    {
        // If the arena has no card of this rarity, uses the next arena that has one, because the player has already been promised the cards.
        var cards = Enumerable.Range(arena, Math.Max(1, Config.PlayerConfig.NumberOfArenas - arena + 1))
            .Select(next => GetCards(next, unsupportedCards).Where(card => Config.CardCollectionConfig.GetCardRarityById(card) == rarity).ToArray())
            .FirstOrDefault(static found => found.Length > 0, []);
        if (count > 0)
            random.Shuffle(cards);
        return ownedCards.Distribute(cards, count, stacks);
    }

    /// <summary>Returns the cards that chests can contain in an arena.</summary>
    /// <param name="unsupportedCards">Cards to leave out.</param>
    public IEnumerable<string> GetCards(int arena, IReadOnlySet<string>? unsupportedCards = null) =>
        Config.PlayerConfig.GetCards(arena).Where(card => unsupportedCards?.Contains(card) != true);

    /// <summary>Returns card offers for one day, each for a different card.</summary>
    /// <param name="isComplete">
    /// Returns whether the player has no use for more copies of a card. Such cards are only offered if there are too few others.
    /// </param>
    public IEnumerable<Offer> RollCardOffers(Random random, int arena, IReadOnlySet<string> unsupportedCards, Func<string, bool> isComplete)
    {
        var cards = GetCards(arena, unsupportedCards).Where(CanOfferCard).ToArray();
        random.Shuffle(cards);
        return cards.OrderBy(isComplete).Take(_cardOfferCount).Select(CreateCardOffer);
    }

    public Offer RollDeal(Random random) => _deals[random.Next(_deals.Length)].Clone();

    /// <summary>Whether a daily offer that a player has received still matches the economy documents.</summary>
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

    /// <summary>
    /// Returns the arena pack if it has the given product id, otherwise null. Ignores whether the player still has the offer,
    /// because it may have expired during the payment.
    /// </summary>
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
            Payment = new Payment
            {
                Selector = "direct",
                Value = 1,
                Direct = new Payment.Types.Direct { Currency = Currencies.Soft, Quantity = Config.StoreConfig.CardPrices[rarity] },
            },
        };
    }

    private static int Roll(Random random, MinMax range) => random.Next(range.Min, range.Max + 1);

    private static Offer ReadOffer(JObject json) => JsonParser.Default.Parse<Offer>(json.ToString());

    /// <summary>
    /// Low-discrepancy sequence: chest types are as frequent as their weights specify, but evenly spread, so that nobody wins ten
    /// wooden chests in a row. New players win their first better chest with their third victory.
    /// </summary>
    private string GetChestType(int victories)
    {
        const double Start = 0.64, GoldenRatio = 0.6180339887498949;
        var left = (Start + victories * GoldenRatio) % 1 * _chestWeights.Sum(static chest => chest.Value);
        return _chestWeights.First(chest => (left -= chest.Value) < 0).Key;
    }
}
