using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;

namespace Taloran.Battle.Tests.Matches;

public class CardTests
{
    private static readonly TroopData Troop = new() { Name = "Troop", Tier = Tier.Tier2, BaseAttributes = new() { MaxHealth = 100, AttackingDamage = 7 } };

    [Theory]
    [InlineData(CardRarity.Common, 1, 1, 100, 7)]
    [InlineData(CardRarity.Common, 2, 2, 110, 7)]
    [InlineData(CardRarity.Rare, 1, 3, 121, 8)]
    [InlineData(CardRarity.Epic, 2, 6, 161, 11)]
    [InlineData(CardRarity.Legendary, 1, 10, 235, 16)]
    public void Troops_are_stronger_if_their_card_has_a_higher_rarity_or_level(CardRarity rarity, int collectionLevel, int level, int health, int damage)
    {
        var card = Create(Barrack("troop", rarity)).CreateCard<BarrackCard>("troop", collectionLevel)!;

        Assert.Equal((level, health, damage), (card.Level, card.TroopAttributes.MaxHealth, card.TroopAttributes.AttackingDamage));
        Assert.Equal(Tier.Tier2, card.RequiredTier);
    }

    [Fact]
    public void Player_deck_skips_unknown_cards_and_includes_all_collectors()
    {
        var deck = Create(Barrack("a"), Collector("mine"), Barrack("b")).CreateDeck(4, [new("b", 2), new("unknown", 3), new("a", 1)]);

        Assert.Equal([("b", 2), ("a", 1), ("mine", 4)], deck.Select(card => (card.Key, card.Level)));
        Assert.Equal(4, deck.CastleCard.Level);
        Assert.Equal(Tier.Tier2, deck.MaxTier);
        Assert.Same(deck.GetCard("b"), deck.GetBarrackCard(Troop));
        Assert.Null(deck.GetCard<TowerCard>("a"));
        Assert.Throws<KeyNotFoundException>(() => deck.GetCard("castle"));
    }

    [Fact]
    public void Cards_in_a_capped_deck_have_the_same_level_regardless_of_rarity()
    {
        var cards = Enum.GetValues<CardRarity>().Select(rarity => Barrack(rarity.ToString(), rarity)).ToArray();

        var deck = Create([.. cards, Collector("mine")]).CreateCappedDeck(cards.Select(card => new CardKey(card.Key, 1)));

        Assert.Equal(6, deck.Cards.Count);
        Assert.All([.. deck, deck.CastleCard], card => Assert.Equal(9, card.Level));
    }

    private static CardFactory Create(params CardData[] cards) => new(new CardDataset([.. cards, new CastleCardData
    {
        Name = "castle",
        Data = new CastleData { Name = "Castle" },
        WallData = new CastleWallData { Name = "Wall" },
    }]));

    private static BarrackCardData Barrack(string key, CardRarity rarity = CardRarity.Common) =>
        new() { Name = key, CardRarity = rarity, BarrackData = new BarrackData { Name = key, SpawnEntity = Troop } };

    private static CollectorCardData Collector(string key) => new() { Name = key, CollectorData = new CollectorData { Name = key } };
}
