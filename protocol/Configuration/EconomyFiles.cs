/*
 * Describes the economy's JSON files as records whose attributes state the allowed ranges and
 * counts. EconomyDocuments and the config classes don't use these records: they look up the same
 * values by key, such as "costInHard", so a renamed or moved value must change there too. The
 * position in several lists carries meaning, for example the arena number or the rarity. A
 * nullable parameter with a default marks a value that an author can leave out.
 */
using Engine.Content;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Metagame.Config;

/// <summary>Limits for the values in economy files.</summary>
internal static class EconomyLimits
{
    /// <summary>The maximum for most values. A player's balance can be hundreds of times higher.</summary>
    public const int MaxAmount = 10_000_000;

    /// <summary>The order of the values in lists with one value for each rarity. Error messages show it.</summary>
    public const string RarityNames = "common, rare, epic and legendary";
}

/// <summary>The format of metagame/player.json.</summary>
public sealed record PlayerFile(
    [AuthoredRange(1, 6)] int MaxDeckSize,
    [AuthoredRange(0, EconomyLimits.MaxAmount)] int MaxNameChanges,
    [AuthoredCount(1)] PlayerFile.Level[] Levels)
{
    /// <summary>
    /// Experience is the step from this level to the next, not a total, because PlayerConfig
    /// subtracts the entries one after another. With steps of 100 and 200, a total of 250 gives
    /// level 1 with 150 left.
    /// </summary>
    public sealed record Level([AuthoredRange(0, int.MaxValue)] int Experience);
}

/// <summary>The format of metagame/collection.json.</summary>
public sealed record CollectionFile([AuthoredCount(4, 4, EconomyLimits.RarityNames)] CollectionFile.Steps[] Rarities, CollectionFile.Price SoftToHard)
{
    public sealed record Steps([AuthoredCount(1)] Upgrade[] Upgrades);

    public sealed record Upgrade(
        [AuthoredRange(1, EconomyLimits.MaxAmount)] int Copies,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Soft,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Experience);

    public sealed record Price(
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Min,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] float Multiplier,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] float ExpMultiplier);
}

/// <summary>The format of metagame/reward.json.</summary>
public sealed record RewardFile(RewardFile.Categories Chests, RewardFile.Price TimeToHard, RewardFile.Arena[] Arenas)
{
    /// <summary>
    /// The range on Match applies to its Slots and is tighter than the one in Category, which alone
    /// limits Victory and Free.
    /// </summary>
    public sealed record Categories(
        [AuthoredRange(1, ChestConfig.MaxMatchSlots, Property = nameof(Category.Slots))] Category Match, Category Victory, Category Free);

    public sealed record Category(
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Cost,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Period,
        [AuthoredRange(1, EconomyLimits.MaxAmount)] int Slots);

    /// <summary>
    /// SlopeDivisor starts at 1, so that it cannot cause a division by zero. LinearCoefficient has
    /// no range and can be negative.
    /// </summary>
    public sealed record Price(
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Min,
        float LinearCoefficient,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] float SlopeDividend,
        [AuthoredRange(1, EconomyLimits.MaxAmount)] float SlopeDivisor);

    /// <summary>
    /// Arenas are numbered by position, and PlayerConfig picks the last one whose Score is not
    /// above the player's, so scores must ascend. Unlocks holds only the cards new in this arena,
    /// since GetCards joins the lists of all arenas up to it.
    /// </summary>
    public sealed record Arena([AuthoredRange(0, EconomyLimits.MaxAmount)] int Score, CardData[] Unlocks, Dictionary<string, Chest> Chests);

    /// <summary>
    /// EconomyDocuments fills in a missing Delay from the chest with the same name in the first
    /// arena, so that arena must have one. A Delay of 0 counts as present and is kept.
    /// </summary>
    public sealed record Chest(
        [AuthoredRange(1, 10_000)] int Size,
        MinMax Hard,
        MinMax Soft,
        [AuthoredCount(4, 4, EconomyLimits.RarityNames), AuthoredRange(0, EconomyLimits.MaxAmount)] int[] Rarity,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int? Delay = null,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Stacks = 0);
}

/// <summary>The format of metagame/match.json.</summary>
public sealed record MatchFile(
    MinMax ScoreWon,
    [AuthoredRange(0, EconomyLimits.MaxAmount)] int ScoreLost,
    MinMax Soft,
    [AuthoredRange(0, EconomyLimits.MaxAmount)] Dictionary<string, int> Chests);

/// <summary>The format of metagame/store.json.</summary>
public sealed record StoreFile(Dictionary<string, StoreFile.Order> Direct, Dictionary<string, StoreFile.Item[]> Iap, StoreFile.DailyOffers Offers)
{
    /// <summary>
    /// Prices go by arena, and the last one covers all later arenas: with two prices, arena 5 uses
    /// the second. An empty list would leave OrderData.GetPrice nothing to return.
    /// </summary>
    public sealed record Order(Item[] Items, [AuthoredCount(1)] Price[] Prices);

    public sealed record Price([AuthoredRange(0, EconomyLimits.MaxAmount)] int Soft, [AuthoredRange(0, EconomyLimits.MaxAmount)] int Hard);

    /// <summary>
    /// Either Chest or Currency must be set. If both are, Chest wins, both in StoreConfig and in
    /// the selectors of the offers.
    /// </summary>
    public sealed record Item([AuthoredRange(1, EconomyLimits.MaxAmount)] int Quantity, Kind? Chest = null, Kind? Currency = null);

    public sealed record Kind(string Type);

    public sealed record DailyOffers(DailyCards Cards, [AuthoredCount(1, meaning: "one of them is drawn each day")] Offer[] Deals, Offer Arena);

    // The prices also matter for piggy banks. For example, if an arena has no epic cards yet, players get rare cards with the same
    // total price.
    public sealed record DailyCards(
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Count,
        [AuthoredCount(3, meaning: "common, rare and epic"), AuthoredRange(1, EconomyLimits.MaxAmount)] int[] Prices,
        [AuthoredRange(1, EconomyLimits.MaxAmount)] int[] Stocks);

    public sealed record Offer(
        [AuthoredText] string Id, [AuthoredText] string Name, [AuthoredRange(1, EconomyLimits.MaxAmount)] int Stock, Item[] Items, Payment Payment);

    public sealed record Payment([AuthoredRange(1, 100)] float Value, Amount? Direct = null, Product? Iap = null);

    /// <summary>
    /// Quantity is the price of the first piece. OfferPrice multiplies it by the number bought plus
    /// one, so 50 becomes 100 for the second piece.
    /// </summary>
    public sealed record Amount(string Currency, [AuthoredRange(1, EconomyLimits.MaxAmount)] int Quantity);

    public sealed record Product(string ProductId);
}

/// <summary>The format of metagame/piggy_bank.json.</summary>
public sealed record PiggyBankFile(
    [AuthoredRange(0, 1)] float MinimumToOpenFactor,
    [AuthoredRange(0, EconomyLimits.MaxAmount)] Dictionary<string, int> Chests,
    [AuthoredCount(1)] Dictionary<int, PiggyBankFile.Level> PiggyBanks)
{
    public sealed record Level(
        [AuthoredRange(1, EconomyLimits.MaxAmount)] int CostInHard,
        [AuthoredRange(1, EconomyLimits.MaxAmount)] int ExpirationTime,
        [AuthoredRange(1, EconomyLimits.MaxAmount)] int MaxPoints,
        Rewards Rewards);

    /// <summary>
    /// These are the amounts at MaxPoints. PiggyConfig scales them by progress and rounds down, so
    /// an Epic of 3 yields 1 at half the points.
    /// </summary>
    public sealed record Rewards(
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Soft,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Hard,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Common,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Rare,
        [AuthoredRange(0, EconomyLimits.MaxAmount)] int Epic);
}
