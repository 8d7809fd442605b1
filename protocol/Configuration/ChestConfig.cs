using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>What chests hold in each arena, how many of them a player can keep, and what it costs not to wait.</summary>
public sealed class ChestConfig
{
    /// <summary>How many chests won in battle have a place to lie in.</summary>
    public const int MaxMatchSlots = 4;

    private TimeToHardConverter _converter;
    private Dictionary<string, Chest>[] _chestsByArena = [];

    public ChestSlotData MatchChestSlotsData { get; private set; }

    public ChestSlotData VictoryChestSlotsData { get; private set; }

    public ChestSlotData FreeChestSlotsData { get; private set; }

    public void UpdateConfig(JObject reward)
    {
        var slots = reward.Get<JObject>("chests")!;
        var price = reward.Get<JObject>("timeToHard")!;
        var (match, victory, free) = (ReadSlots(slots, "match"), ReadSlots(slots, "victory"), ReadSlots(slots, "free"));
        var converter = new TimeToHardConverter(
            price.Get<int>("min"), price.Get<float>("linearCoefficient"), price.Get<float>("slopeDividend"), price.Get<float>("slopeDivisor"));
        _chestsByArena = [.. reward.Get<JObject[]>("arenas")!.Select(static arena =>
            arena.Get<JObject>("chests")!.Properties().ToDictionary(static chest => chest.Name, static chest => ReadChest(chest.Name, (JObject)chest.Value)))];
        (MatchChestSlotsData, VictoryChestSlotsData, FreeChestSlotsData, _converter) = (match, victory, free, converter);
    }

    /// <summary>A kind of chest as an arena gives it, or null; the first arena is 1.</summary>
    public Chest? GetChest(string chestId, int arena) =>
        arena >= 1 && arena <= _chestsByArena.Length ? _chestsByArena[arena - 1].GetValueOrDefault(chestId) : null;

    public Chest? GetVictoryChest(int arena) => GetChest("victory", arena);

    public Chest? GetFreeChest(int arena) => GetChest("free", arena);

    /// <summary>The time from unlocking a chest to opening it. A kind takes as long in all arenas as in the first.</summary>
    public TimeSpan GetDelayToOpen(string chestId) => GetChest(chestId, 1)?.DelayToOpen ?? TimeSpan.Zero;

    /// <summary>The gems that open a chest so many seconds early.</summary>
    public int ConvertTimeToHard(int seconds) => _converter.Evaluate(seconds);

    private static ChestSlotData ReadSlots(JObject slots, string category)
    {
        var data = slots.Get<JObject>(category)!;
        return new ChestSlotData(data.Get<int>("cost"), data.Get<int>("period"), data.Get<int>("slots"));
    }

    private static Chest ReadChest(string id, JObject chest) => new(
        id, TimeSpan.FromSeconds(chest.Get<int>("delay")), chest.Get<int>("size"), ReadRange(chest, "hard"), ReadRange(chest, "soft"), chest.Get<int[]>("rarity"));

    private static MinMax ReadRange(JObject chest, string currency)
    {
        var range = chest.Get<JObject>(currency)!;
        return new MinMax(range.Get<int>("min"), range.Get<int>("max"));
    }
}

/// <summary>How chests of one category come.</summary>
/// <param name="Cost">The victories that open one.</param>
/// <param name="PeriodInSeconds">The time from one to the next.</param>
/// <param name="Slots">How many a player can keep.</param>
public readonly record struct ChestSlotData(int Cost, int PeriodInSeconds, int Slots)
{
    public TimeSpan Period => TimeSpan.FromSeconds(PeriodInSeconds);
}

/// <summary>Prices waiting time in gems: linear, with a minimum.</summary>
public readonly record struct TimeToHardConverter(int MinValue, float LinearCoef, float SlopeDividend, float SlopeDivisor)
{
    public int Evaluate(int seconds)
    {
        // Step by step in single precision, so that clients and servers round alike.
        var slope = SlopeDividend / SlopeDivisor;
        var price = slope * seconds;
        return Math.Max(MinValue, (int)MathF.Ceiling(LinearCoef + price));
    }
}
