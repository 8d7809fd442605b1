using Qel;

namespace Taloran.Client.Metagame.Model;

/// <summary>A chest that the player owns. Its id is its own only within its category.</summary>
/// <param name="chest">What it holds, or null for a kind that its arena does not know.</param>
/// <param name="unlocksAt">When it can be opened; the last of all times while nobody has begun to unlock it.</param>
public sealed class ChestSlot(int slotId, int arena, ChestSlot.ChestCategory category, Chest? chest, DateTime unlocksAt)
{
    public enum ChestCategory
    {
        Free = 0,
        Victory = 1,
        Match = 2,
        Store = 3,
        None = 4,
    }

    public enum ChestState
    {
        None = 0,
        Empty = 1,
        Locked = 2,
        Unlocking = 3,
        Unlocked = 4,
    }

    public int SlotId { get; } = slotId;

    public int Arena { get; } = Math.Max(1, arena);

    public ChestCategory Category { get; } = category;

    public Chest? Chest { get; } = chest;

    public string? ChestId => Chest?.ChestId;

    public DateTime UnlocksAt { get; private set; } = unlocksAt;

    public static ChestState GetChestState(ChestSlot? slot) =>
        slot == null ? ChestState.Empty
        : slot.UnlocksAt == DateTime.MaxValue ? ChestState.Locked
        : slot.UnlocksAt < AppDateTime.UtcNow ? ChestState.Unlocked
        : ChestState.Unlocking;

    /// <summary>Reads a category as the servers name it.</summary>
    public static ChestCategory CategoryFromString(string category) => category switch
    {
        "free" => ChestCategory.Free,
        "victory" => ChestCategory.Victory,
        "match" => ChestCategory.Match,
        "store" => ChestCategory.Store,
        _ => ChestCategory.None,
    };

    public static string CategoryToString(ChestCategory category) => category switch
    {
        ChestCategory.Free => "free",
        ChestCategory.Victory => "victory",
        ChestCategory.Match => "match",
        ChestCategory.Store => "store",
        _ => "",
    };

    public void SetUnlockedAt(DateTime time) => UnlocksAt = time;
}
