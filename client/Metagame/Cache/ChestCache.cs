using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Rules;
using static Taloran.Client.Metagame.Model.ChestSlot;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's chests, and when the next ones come.</summary>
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

    /// <summary>The id of the latest chest won in a battle, or 0 when a screen has shown it.</summary>
    public int NewMatchChestSlotIndex { get; private set; }

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    private ChestRules Rules => field ??= new ChestRules(chestConfig, _owned, _timers);

    /// <summary>Whether a chest won in a battle must wait before it can be unlocked, since as many as may unlock at once are unlocking already.</summary>
    /// <param name="ignoredSlotId">The chest that asks, which does not wait for itself.</param>
    public bool HasChestUnlocking(int ignoredSlotId) => Rules.MustWait(ignoredSlotId, Now);

    /// <summary>The kind of a chest, or null when the player has no such chest.</summary>
    public string? GetChestType(int slotId, ChestCategory category) => Find(slotId, category)?.ChestId;

    /// <summary>Takes over what the server says.</summary>
    public void UpdateCache(IEnumerable<Shared.Protos.ChestHelper> helpers, IEnumerable<Shared.Protos.Chest> chests)
    {
        _timers.Clear();
        _timers.AddRange(helpers);
        _chestHelpers = [.. _timers.Select(static timer => new ChestHelper(timer))];
        _owned.Clear();
        _owned.AddRange(chests);
        // The servers may have refused the battle that brought it.
        if (Rules.Find(ChestCategories.Match, NewMatchChestSlotIndex) == null)
            InvalidateNewChestSlot();
        RebuildChests();
    }

    /// <summary>Adds a locked chest; answers null when there is no room for it or its arena does not know the kind.</summary>
    public ChestSlot? AddChest(string chestType, int arena, ChestCategory category)
    {
        if (Rules.Add(CategoryToString(category), chestType, arena) is not { } chest)
            return null;
        if (category == ChestCategory.Match)
            NewMatchChestSlotIndex = chest.Id;
        RebuildChests();
        return _chests[^1];
    }

    /// <summary>Adds a chest that comes by itself, if its time has come and there is room.</summary>
    public void ReceiveChestIfDue(ChestCategory category, int arena)
    {
        if (Rules.Receive(CategoryToString(category), arena, Now))
            RebuildChests();
    }

    /// <summary>Takes away a chest that was opened, and begins the wait for the next one of its kind.</summary>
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

    /// <summary>Counts a victory towards the chest for victories; none counts while the next chest is still to come.</summary>
    public void IncrementVictoryCount()
    {
        if (Rules.CountVictory(Now))
            NotifyObservers();
    }

    /// <summary>Notes that a screen has shown the latest chest.</summary>
    public void InvalidateNewChestSlot() => NewMatchChestSlotIndex = 0;

    private List<ChestSlot> Select(ChestCategory category) => _chests.FindAll(slot => slot.Category == category);

    private ChestSlot? Find(int slotId, ChestCategory category) => _chests.Find(slot => slot.SlotId == slotId && slot.Category == category);

    private ChestHelper? FindHelper(string category) => _chestHelpers.Find(helper => helper.Category == category);

    // Keeps the identity of each slot, as screens remember the chests that they have shown.
    private void RebuildChests()
    {
        _chests = [.. _owned.Select(chest => _chests.Find(slot => slot.Represents(chest)) ?? new ChestSlot(chest, chestConfig.GetChest(chest.Type, Math.Max(1, chest.Arena)), Rules))];
        NotifyObservers();
    }
}

/// <summary>When the next chest of a category comes, and the victories counted towards it.</summary>
public sealed class ChestHelper(Shared.Protos.ChestHelper timer)
{
    public string Category => timer.Category;

    public int Keys { get => timer.KeyCount; set => timer.KeyCount = value; }

    /// <summary>The last of all times while none is to come.</summary>
    public DateTime ToBeReceivedAt { get => TimeUtils.ConvertLongToDateTime(timer.ReceiveAt); set => timer.ReceiveAt = TimeUtils.ConvertDateTimeToLong(value); }

    public bool IsScheduled => ToBeReceivedAt != DateTime.MaxValue;
}
