using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using static Taloran.Client.Metagame.Model.ChestSlot;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's chests, and when the next ones come.</summary>
public sealed class ChestCache(ChestConfig chestConfig) : MetagameCache
{
    /// <summary>The id, among the chests of the store, by which the league's prize is opened.</summary>
    public const int RewardChestId = 1037;

    private const int SlotsInCategory = 4;
    private const string FreeHelper = "free";
    private const string VictoryHelper = "victory";
    private const string MatchHelper = "match";

    private readonly List<ChestSlot> _chests = [];
    private Dictionary<string, ChestHelper> _chestHelpers = [];

    public IReadOnlyList<ChestSlot> FreeChests => Select(ChestCategory.Free);

    public IReadOnlyList<ChestSlot> VictoryChests => Select(ChestCategory.Victory);

    public IReadOnlyList<ChestSlot> MatchChests => Select(ChestCategory.Match);

    public IReadOnlyList<ChestSlot> StoreChests => [.. Select(ChestCategory.Store).Where(static slot => slot.SlotId != RewardChestId)];

    public ChestHelper? FreeChestHelper => _chestHelpers.GetValueOrDefault(FreeHelper);

    public ChestHelper? VictoryChestHelper => _chestHelpers.GetValueOrDefault(VictoryHelper);

    public ChestHelper? MatchChestHelper => _chestHelpers.GetValueOrDefault(MatchHelper);

    public bool AreMatchSlotsFull => Count(ChestCategory.Match) >= chestConfig.MatchChestSlotsData.Slots;

    public bool HasNewMatchChest => NewMatchChestSlotIndex > 0;

    /// <summary>The id of the latest chest won in a battle, or 0 when a screen has shown it.</summary>
    public int NewMatchChestSlotIndex { get; private set; }

    /// <summary>Whether a chest won in a battle is unlocking, apart from one of them.</summary>
    public bool HasChestUnlocking(int ignoredSlotId) =>
        _chests.Exists(slot => slot.Category == ChestCategory.Match && slot.SlotId != ignoredSlotId && GetChestState(slot) == ChestState.Unlocking);

    /// <summary>The kind of a chest, or null when the player has no such chest.</summary>
    public string? GetChestType(int slotId, ChestCategory category) => Find(slotId, category)?.ChestId;

    /// <summary>Takes over what the server says.</summary>
    public void UpdateCache(IEnumerable<Shared.Protos.ChestHelper> helpers, IEnumerable<Shared.Protos.Chest> chests)
    {
        _chestHelpers = [];
        foreach (var helper in helpers)
            _chestHelpers[helper.Category] = new ChestHelper(helper.Category, helper.KeyCount, TimeUtils.ConvertLongToDateTime(helper.ReceiveAt));
        _chests.Clear();
        foreach (var chest in chests)
        {
            var arena = Math.Max(1, chest.Arena);
            _chests.Add(new ChestSlot(
                chest.Id, arena, CategoryFromString(chest.Category), chestConfig.GetChest(chest.Type, arena), TimeUtils.ConvertLongToDateTime(chest.UnlocksAt)));
        }
        NotifyObservers();
    }

    /// <summary>Adds a locked chest; answers null when there is no room for it or its arena does not know the kind.</summary>
    public ChestSlot? AddChest(string chestType, int arena, ChestCategory category)
    {
        if ((category == ChestCategory.Match && AreMatchSlotsFull) || chestConfig.GetChest(chestType, Math.Max(1, arena)) is not { } chest)
            return null;
        var slotId = Enumerable.Range(1, SlotsInCategory).FirstOrDefault(id => Find(id, category) == null, -1);
        if (category == ChestCategory.Match)
            NewMatchChestSlotIndex = slotId;
        var slot = new ChestSlot(slotId, arena, category, chest, DateTime.MaxValue);
        _chests.Add(slot);
        NotifyObservers();
        return slot;
    }

    /// <summary>Takes away a chest that was opened, and begins the wait for the next one of its kind.</summary>
    public void RemoveChest(int slotId, ChestCategory category)
    {
        if (Find(slotId, category) is { } chest)
            _chests.Remove(chest);
        switch (category)
        {
            case ChestCategory.Free:
                FreeChestHelper?.Schedule(chestConfig.FreeChestSlotsData.Period);
                break;
            case ChestCategory.Victory:
                VictoryChestHelper?.Keys = 0;
                VictoryChestHelper?.Schedule(chestConfig.VictoryChestSlotsData.Period);
                break;
        }
        NotifyObservers();
    }

    public void SetUnlockTime(int slotId, ChestCategory category, DateTime time)
    {
        Find(slotId, category)?.SetUnlockedAt(time);
        NotifyObservers();
    }

    /// <summary>Counts a victory towards the chest for victories; none counts while the next chest is still to come.</summary>
    public void IncrementVictoryCount()
    {
        if (VictoryChestHelper is not { } helper || (Count(ChestCategory.Victory) == 0 && helper.ToBeReceivedAt > AppDateTime.UtcNow))
            return;
        helper.Keys++;
        NotifyObservers();
    }

    /// <summary>Notes that a screen has shown the latest chest.</summary>
    public void InvalidateNewChestSlot() => NewMatchChestSlotIndex = 0;

    private List<ChestSlot> Select(ChestCategory category) => _chests.FindAll(slot => slot.Category == category);

    private int Count(ChestCategory category) => _chests.Count(slot => slot.Category == category);

    private ChestSlot? Find(int slotId, ChestCategory category) => _chests.Find(slot => slot.SlotId == slotId && slot.Category == category);
}

/// <summary>When the next chest of a category comes, and the victories counted towards it.</summary>
public sealed class ChestHelper(string category, int keys, DateTime toBeReceivedAt)
{
    public string Category { get; } = category;

    public int Keys { get; set; } = keys;

    /// <summary>The last of all times while none is to come.</summary>
    public DateTime ToBeReceivedAt { get; set; } = toBeReceivedAt;

    public bool IsScheduled => ToBeReceivedAt != DateTime.MaxValue;

    internal void Schedule(TimeSpan period)
    {
        if (!IsScheduled)
            ToBeReceivedAt = AppDateTime.UtcNow + period;
    }
}
