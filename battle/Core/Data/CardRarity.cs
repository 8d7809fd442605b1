using Engine;

namespace Taloran.Shared.Game.Data;

public enum CardRarity
{
    None = -1,
    Common,
    Rare,
    Epic,
    Legendary,
}

public static class CardRarities
{
    private static readonly Color DefaultTextColor = Color.Parse("#baa98d");
    private static readonly Color RareTextColor = Color.Parse("#f3c72d");
    private static readonly Color EpicTextColor = Color.Parse("#c896ef");
    private static readonly Color LegendaryTextColor = Color.Parse("#f88964");

    /// <summary>Every rarity, the lack of one last.</summary>
    public static IReadOnlyList<CardRarity> All { get; } = Enum.GetValues<CardRarity>();

    public static int MaxBaseLevel { get; } = All.Max(BaseLevel);

    /// <summary>How many levels the cards of a rarity are ahead of common ones when they are new.</summary>
    public static int BaseLevel(this CardRarity rarity) => rarity switch
    {
        CardRarity.Rare => 2,
        CardRarity.Epic => 4,
        CardRarity.Legendary => 9,
        _ => 0,
    };

    /// <summary>The collection level at which players see a card of the rarity at some level; below 1 when none begins that low.</summary>
    public static int CollectionLevel(this CardRarity rarity, int level) => level - rarity.BaseLevel();

    /// <summary>The collection level at which a card is as strong as the capped cards of every other rarity.</summary>
    public static int CappedLevel(this CardRarity rarity) => rarity.CollectionLevel(MaxBaseLevel);

    public static Color TextColor(this CardRarity rarity) => rarity switch
    {
        CardRarity.Rare => RareTextColor,
        CardRarity.Epic => EpicTextColor,
        CardRarity.Legendary => LegendaryTextColor,
        _ => DefaultTextColor,
    };
}
