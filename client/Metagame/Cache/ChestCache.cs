using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Rules;
using static Taloran.Client.Metagame.Model.ChestSlot;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's chests, and the times at which the next ones arrive.</summary>
public sealed class ChestCache(ChestConfig chestConfig) : MetagameCache
{
    private readonly List<Shared.Protos.Chest> _owned = [];
    private readonly List<Shared.Protos.ChestHelper> _timers = [];
    private List<ChestSlot> _chests = [];
    private List<ChestHelper> _chestHelpers = [];

    public IReadOnlyList<ChestSlot> FreeChests => Select(ChestCategory.Free);

    public IReadOnlyList<ChestSlot> VictoryChests => Select(ChestCategory.Victory);

    public IReadOnlyList<ChestSlot> MatchChests => Select(ChestCategory.Match);

    public IReadOnlyList<ChestSlot> StoreChests => [.. Select(ChestCategory.Store).Where(static slot => slot.SlotId != LeagueRules.PrizeChestId)];

    public ChestHelper? FreeChestHelper => FindHelper(ChestCategories.Free);

    public ChestHelper? VictoryChestHelper => FindHelper(ChestCategories.Victory);

    public ChestHelper? MatchChestHelper => FindHelper(ChestCategories.Match);

    public bool AreMatchSlotsFull => Rules.AreMatchSlotsFull;

    public bool HasNewMatchChest => NewMatchChestSlotIndex > 0;

    /// <summary>The id of the latest chest won in a battle, or 0 if there is none or a screen has shown it.</summary>
    public int NewMatchChestSlotIndex { get; private set; }

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    private ChestRules Rules => field ??= new ChestRules(chestConfig, _owned, _timers);

    /// <summary>Whether a chest that was won in a battle must wait because another one is unlocking.</summary>
    /// <param name="ignoredSlotId">The id of the chest that may have to wait.</param>
    public bool HasChestUnlocking(int ignoredSlotId) => Rules.MustWait(ignoredSlotId, Now);

    /// <summary>Returns the type of a chest, or null if the player has no such chest.</summary>
    public string? GetChestType(int slotId, ChestCategory category) => Find(slotId, category)?.ChestId;

    /// <summary>Replaces the state with that of the servers.</summary>
    public void UpdateCache(IEnumerable<Shared.Protos.ChestHelper> helpers, IEnumerable<Shared.Protos.Chest> chests)
    {
        _timers.Clear();
        _timers.AddRange(helpers);
        _chestHelpers = [.. _timers.Select(static timer => new ChestHelper(timer))];
        _owned.Clear();
        _owned.AddRange(chests);
        // The new chest is missing if the servers have rejected the battle in which it was won.
        if (Rules.Find(ChestCategories.Match, NewMatchChestSlotIndex) == null)
            InvalidateNewChestSlot();
        RebuildChests();
    }

    /// <summary>
    /// Adds a chest. Returns null if there is no room for another chest from a battle, or if the arena does not have this type of
    /// chest.
    /// </summary>
    public ChestSlot? AddChest(string chestType, int arena, ChestCategory category)
    {
        if (Rules.Add(CategoryToString(category), chestType, arena) is not { } chest)
            return null;
        if (category == ChestCategory.Match)
            NewMatchChestSlotIndex = chest.Id;
        RebuildChests();
        return _chests[^1];
    }

    /// <summary>Adds a chest that players get regularly, if it is due and there is room.</summary>
    public void ReceiveChestIfDue(ChestCategory category, int arena)
    {
        if (Rules.Receive(CategoryToString(category), arena, Now))
            RebuildChests();
    }

    /// <summary>Removes an opened chest and, if necessary, starts the timer for the next one.</summary>
    public void RemoveChest(int slotId, ChestCategory category)
    {
        Rules.Remove(CategoryToString(category), slotId, Now);
        RebuildChests();
    }

    public void SetUnlockTime(int slotId, ChestCategory category, DateTime time)
    {
        Find(slotId, category)?.SetUnlockedAt(time);
        NotifyObservers();
    }

    /// <summary>Counts a victory towards the victory chest. Has no effect while the player waits for the next victory chest.</summary>
    public void IncrementVictoryCount()
    {
        if (Rules.CountVictory(Now))
            NotifyObservers();
    }

    /// <summary>Call this when a screen has shown the latest chest.</summary>
    public void InvalidateNewChestSlot() => NewMatchChestSlotIndex = 0;

    private List<ChestSlot> Select(ChestCategory category) => _chests.FindAll(slot => slot.Category == category);

    private ChestSlot? Find(int slotId, ChestCategory category) => _chests.Find(slot => slot.SlotId == slotId && slot.Category == category);

    private ChestHelper? FindHelper(string category) => _chestHelpers.Find(helper => helper.Category == category);

    // Reuses the existing slots because the store remembers which of them it has already tried to open.
    private void RebuildChests()
    {
        _chests =
        [
            .. _owned.Select(chest =>
                _chests.Find(slot => slot.Represents(chest))
                ?? new ChestSlot(chest, chestConfig.GetChest(chest.Type, Math.Max(1, chest.Arena)), Rules)),
        ];
        NotifyObservers();
    }
}

/// <summary>The time at which the next chest of a category arrives, and the victories towards opening a victory chest.</summary>
public sealed class ChestHelper(Shared.Protos.ChestHelper timer)
{
    public string Category => timer.Category;

    public int Keys { get => timer.KeyCount; set => timer.KeyCount = value; }

    /// <summary>When the next chest arrives, or <see cref="DateTime.MaxValue"/> if none is on its way.</summary>
    public DateTime ToBeReceivedAt { get => TimeUtils.ConvertLongToDateTime(timer.ReceiveAt); set => timer.ReceiveAt = TimeUtils.ConvertDateTimeToLong(value); }

    public bool IsScheduled => ToBeReceivedAt != DateTime.MaxValue;
}
