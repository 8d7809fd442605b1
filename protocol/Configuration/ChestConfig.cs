using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>The contents of chests in each arena, how many of them players can keep, and the price of opening one early.</summary>
public sealed class ChestConfig
{
    /// <summary>The highest possible number of slots for chests won in battle.</summary>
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

    /// <summary>Returns the chest of the given type in an arena, or null if there is none. The first arena is 1.</summary>
    public Chest? GetChest(string chestId, int arena) =>
        arena >= 1 && arena <= _chestsByArena.Length ? _chestsByArena[arena - 1].GetValueOrDefault(chestId) : null;

    public Chest? GetVictoryChest(int arena) => GetChest("victory", arena);

    public Chest? GetFreeChest(int arena) => GetChest("free", arena);

    /// <summary>Returns how long a chest of the given type takes to unlock, which is the same in all arenas.</summary>
    public TimeSpan GetDelayToOpen(string chestId) => GetChest(chestId, 1)?.DelayToOpen ?? TimeSpan.Zero;

    /// <summary>Returns the price in gems for opening a chest the given number of seconds early.</summary>
    public int ConvertTimeToHard(int seconds) => _converter.Evaluate(seconds);

    private static ChestSlotData ReadSlots(JObject slots, string category)
    {
        var data = slots.Get<JObject>(category)!;
        return new ChestSlotData(data.Get<int>("cost"), data.Get<int>("period"), data.Get<int>("slots"));
    }

    private static Chest ReadChest(string id, JObject chest) => new(
        id,
        TimeSpan.FromSeconds(chest.Get<int>("delay")),
        chest.Get<int>("size"),
        ReadRange(chest, "hard"),
        ReadRange(chest, "soft"),
        chest.Get<int[]>("rarity"));

    private static MinMax ReadRange(JObject chest, string currency)
    {
        var range = chest.Get<JObject>(currency)!;
        return new MinMax(range.Get<int>("min"), range.Get<int>("max"));
    }
}

/// <summary>How players get chests of one category.</summary>
/// <param name="Cost">How many victories it takes to open a victory chest.</param>
/// <param name="PeriodInSeconds">The time from one free or victory chest to the next.</param>
/// <param name="Slots">How many chests a player can keep.</param>
public readonly record struct ChestSlotData(int Cost, int PeriodInSeconds, int Slots)
{
    public TimeSpan Period => TimeSpan.FromSeconds(PeriodInSeconds);
}

/// <summary>Converts waiting time to gems. The price is linear, with a minimum.</summary>
public readonly record struct TimeToHardConverter(int MinValue, float LinearCoef, float SlopeDividend, float SlopeDivisor)
{
    public int Evaluate(int seconds)
    {
        // Calculated in separate steps with single precision so that clients and servers round in the same way.
        var slope = SlopeDividend / SlopeDivisor;
        var price = slope * seconds;
        return Math.Max(MinValue, (int)MathF.Ceiling(LinearCoef + price));
    }
}
