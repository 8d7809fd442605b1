using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>Where chests come from. Messages use these names.</summary>
public static class ChestCategories
{
    public const string Free = "free";
    public const string Victory = "victory";
    public const string Match = "match";
    public const string Store = "store";
}

/// <summary>The rules for receiving, unlocking and removing chests, on servers and clients alike. All times are Unix time; 0 means none.</summary>
public sealed class ChestRules(ChestConfig config, IList<Chest> chests, IList<ChestHelper> timers)
{
    // How many chests won in battle can unlock at the same time.
    private const int MaxUnlocking = 1;

    /// <summary>Whether the player has no room for more chests from battles.</summary>
    public bool AreMatchSlotsFull => Count(ChestCategories.Match) >= config.MatchChestSlotsData.Slots;

    public Chest? Find(string category, int id) => chests.FirstOrDefault(chest => chest.Category == category && chest.Id == id);

    /// <summary>
    /// Adds a chest. Returns null if there is no room for another chest from a battle, or if the arena does not have
    /// this type of chest.
    /// </summary>
    public Chest? Add(string category, string type, int arena)
    {
        arena = Math.Max(1, arena);
        if ((category == ChestCategories.Match && AreMatchSlotsFull) || config.GetChest(type, arena) == null)
            return null;
        var chest = new Chest
        {
            Category = category,
            Type = type,
            Arena = arena,
            Id = Enumerable.Range(1, ChestConfig.MaxMatchSlots).FirstOrDefault(id => Find(category, id) == null, -1),
        };
        chests.Add(chest);
        return chest;
    }

    /// <summary>Shortens waiting times that are too long because a clock was wrong.</summary>
    public void LimitWaits(long now)
    {
        foreach (var chest in chests)
            chest.UnlocksAt = Waits.Limit(chest.UnlocksAt, now, (long)config.GetDelayToOpen(chest.Type).TotalSeconds);
        foreach (var timer in timers)
            timer.ReceiveAt = Waits.Limit(timer.ReceiveAt, now, FindTimedSlots(timer.Category)?.PeriodInSeconds ?? 0);
    }

    /// <summary>Whether a chest won in battle cannot start unlocking yet because another one is unlocking.</summary>
    public bool MustWait(int id, long now)
    {
        var unlocking = 0;
        // Uses a loop instead of LINQ, as in FindTimer, because screens call this in every frame and LINQ would allocate memory.
        for (var i = 0; i < chests.Count; i++)
        {
            if (chests[i] is { Category: ChestCategories.Match } chest && chest.Id != id && chest.UnlocksAt > now)
                unlocking++;
        }
        return unlocking >= MaxUnlocking;
    }

    /// <summary>Returns when a chest can be opened if it starts unlocking now.</summary>
    public static long GetUnlockTime(ChestConfig config, string type, long now) => now + (long)config.GetDelayToOpen(type).TotalSeconds;

    /// <summary>
    /// Returns the number of seconds until a chest can be opened. If it has not started unlocking, this is the full time for its
    /// type.
    /// </summary>
    public int GetSecondsToUnlock(Chest chest, long now) =>
        chest.UnlocksAt == 0 ? (int)config.GetDelayToOpen(chest.Type).TotalSeconds : (int)Math.Max(0, chest.UnlocksAt - now);

    /// <summary>Whether a chest can be opened without paying. Chests won in battle need time, and victory chests need victories.</summary>
    public bool CanOpen(Chest chest, long now) => chest.Category switch
    {
        ChestCategories.Match => chest.UnlocksAt > 0 && chest.UnlocksAt <= now,
        ChestCategories.Victory => FindTimer(ChestCategories.Victory)?.KeyCount >= config.VictoryChestSlotsData.Cost,
        _ => true,
    };

    /// <summary>
    /// Removes an opened chest. If its category has a timer, resets the victories and makes sure that the timer is running.
    /// </summary>
    public void Remove(string category, int id, long now)
    {
        if (Find(category, id) is { } chest)
            chests.Remove(chest);
        if (FindTimedSlots(category) is not { } slots || FindTimer(category) is not { } timer)
            return;
        timer.KeyCount = 0;
        if (timer.ReceiveAt == 0)
            timer.ReceiveAt = now + slots.PeriodInSeconds;
    }

    /// <summary>Counts a victory towards the victory chest. Returns false if it does not count because the chest is not due yet.</summary>
    public bool CountVictory(long now)
    {
        if (FindTimer(ChestCategories.Victory) is not { } timer || (Count(ChestCategories.Victory) == 0 && !IsDue(timer, now)))
            return false;
        timer.KeyCount++;
        return true;
    }

    /// <summary>Adds the next chest of a category if it is due and there is room. Returns whether it was due.</summary>
    public bool Receive(string category, int arena, long now)
    {
        if (FindTimedSlots(category) is not { } slots
            || FindTimer(category) is not { } timer
            || !IsDue(timer, now)
            || config.GetChest(category, Math.Max(1, arena)) == null)
            return false;
        var free = slots.Slots - Count(category);
        timer.ReceiveAt = free > 1 ? timer.ReceiveAt + slots.PeriodInSeconds : 0;
        if (free > 0)
            Add(category, category, arena);
        return true;
    }

    private static bool IsDue(ChestHelper timer, long now) => timer.ReceiveAt > 0 && timer.ReceiveAt <= now;

    private int Count(string category) => chests.Count(chest => chest.Category == category);

    private ChestSlotData? FindTimedSlots(string category) => category switch
    {
        ChestCategories.Free => config.FreeChestSlotsData,
        ChestCategories.Victory => config.VictoryChestSlotsData,
        _ => null,
    };

    private ChestHelper? FindTimer(string category)
    {
        for (var i = 0; i < timers.Count; i++)
        {
            if (timers[i].Category == category)
                return timers[i];
        }
        return null;
    }
}
