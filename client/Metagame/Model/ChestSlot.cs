using Qel;
using Taloran.Client.App;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Model;

/// <summary>A chest that the player owns. Its id is only unique within its category.</summary>
/// <param name="owned">The chest in the servers' format.</param>
/// <param name="chest">The possible contents, or null if the chest's arena does not have this type.</param>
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

    /// <summary>When the chest can be opened, or <see cref="DateTime.MaxValue"/> if it has not started unlocking.</summary>
    public DateTime UnlocksAt => TimeUtils.ConvertLongToDateTime(owned.UnlocksAt);

    /// <summary>The time until the chest can be opened. If it has not started unlocking, this is the full time for its type.</summary>
    public int SecondsToUnlock => rules.GetSecondsToUnlock(owned, AppDateTime.UtcNow.ToEpoch());

    /// <summary>Whether the chest cannot start unlocking yet because another one is unlocking.</summary>
    public bool MustWait => rules.MustWait(owned.Id, AppDateTime.UtcNow.ToEpoch());

    public static ChestState GetChestState(ChestSlot? slot) =>
        slot == null ? ChestState.Empty
        : slot.UnlocksAt == DateTime.MaxValue ? ChestState.Locked
        : slot.SecondsToUnlock > 0 ? ChestState.Unlocking
        : ChestState.Unlocked;

    /// <summary>Converts a category from the servers' format.</summary>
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

    /// <summary>Whether this slot was created for the given chest.</summary>
    internal bool Represents(Shared.Protos.Chest other) => ReferenceEquals(owned, other);
}
