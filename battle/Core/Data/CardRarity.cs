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

    /// <summary>All values of <see cref="CardRarity"/>. <see cref="CardRarity.None"/> comes last.</summary>
    public static IReadOnlyList<CardRarity> All { get; } = Enum.GetValues<CardRarity>();

    public static int MaxBaseLevel { get; } = All.Max(BaseLevel);

    /// <summary>Returns how many levels a new card of this rarity is above a new common card.</summary>
    public static int BaseLevel(this CardRarity rarity) => rarity switch
    {
        CardRarity.Rare => 2,
        CardRarity.Epic => 4,
        CardRarity.Legendary => 9,
        _ => 0,
    };

    /// <summary>
    /// Converts the level that players see into the level in the collection, where new cards of every rarity start at 1. The result
    /// is below 1 if no card of this rarity has a level that low.
    /// </summary>
    public static int CollectionLevel(this CardRarity rarity, int level) => level - rarity.BaseLevel();

    /// <summary>
    /// Returns the collection level of this rarity's cards in battles with capped levels. Players see the level
    /// <see cref="MaxBaseLevel"/> on all cards there.
    /// </summary>
    public static int CappedLevel(this CardRarity rarity) => rarity.CollectionLevel(MaxBaseLevel);

    public static Color TextColor(this CardRarity rarity) => rarity switch
    {
        CardRarity.Rare => RareTextColor,
        CardRarity.Epic => EpicTextColor,
        CardRarity.Legendary => LegendaryTextColor,
        _ => DefaultTextColor,
    };
}
