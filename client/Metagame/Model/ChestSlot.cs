using Qel;
using Taloran.Client.App;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Model;

/// <summary>A chest that the player owns. Its id is its own only within its category.</summary>
/// <param name="owned">The chest as the servers keep it too.</param>
/// <param name="chest">What it holds, or null for a kind that its arena does not know.</param>
public sealed class ChestSlot(Shared.Protos.Chest owned, Chest? chest, ChestRules rules)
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

    public int SlotId => owned.Id;

    public int Arena => Math.Max(1, owned.Arena);

    public ChestCategory Category { get; } = CategoryFromString(owned.Category);

    public Chest? Chest { get; } = chest;

    public string? ChestId => Chest?.ChestId;

    /// <summary>When it can be opened; the last of all times while nobody has begun to unlock it.</summary>
    public DateTime UnlocksAt => TimeUtils.ConvertLongToDateTime(owned.UnlocksAt);

    /// <summary>How long it takes until it can be opened; while nobody has begun to unlock it, all that its kind takes.</summary>
    public int SecondsToUnlock => rules.GetSecondsToUnlock(owned, AppDateTime.UtcNow.ToEpoch());

    /// <summary>Whether others have to unlock before anybody can begin with this one.</summary>
    public bool MustWait => rules.MustWait(owned.Id, AppDateTime.UtcNow.ToEpoch());

    public static ChestState GetChestState(ChestSlot? slot) =>
        slot == null ? ChestState.Empty
        : slot.UnlocksAt == DateTime.MaxValue ? ChestState.Locked
        : slot.SecondsToUnlock > 0 ? ChestState.Unlocking
        : ChestState.Unlocked;

    /// <summary>Reads a category as the servers name it.</summary>
    public static ChestCategory CategoryFromString(string category) => category switch
    {
        ChestCategories.Free => ChestCategory.Free,
        ChestCategories.Victory => ChestCategory.Victory,
        ChestCategories.Match => ChestCategory.Match,
        ChestCategories.Store => ChestCategory.Store,
        _ => ChestCategory.None,
    };

    public static string CategoryToString(ChestCategory category) => category switch
    {
        ChestCategory.Free => ChestCategories.Free,
        ChestCategory.Victory => ChestCategories.Victory,
        ChestCategory.Match => ChestCategories.Match,
        ChestCategory.Store => ChestCategories.Store,
        _ => "",
    };

    public void SetUnlockedAt(DateTime time) => owned.UnlocksAt = TimeUtils.ConvertDateTimeToLong(time);

    /// <summary>Whether it shows this chest of the servers.</summary>
    internal bool Represents(Shared.Protos.Chest other) => ReferenceEquals(owned, other);
}
