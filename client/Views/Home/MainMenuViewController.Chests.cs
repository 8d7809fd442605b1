/*
 * Fills the match, victory and free chest slots from the chest cache and leads taps on them to the
 * opening screen, a popup or a short message. SetupChests runs when the page is presented, after
 * chest cache updates and once the tutorial's name step is done, and reads its data anew each
 * time. It hands callbacks to the slots, so taps come back through HandleMatchSlotClicked, Open or
 * one of the message methods.
 */
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using static Taloran.Client.Metagame.Model.ChestSlot;

namespace Taloran.Client.Views.Home;

// Shows the chests on the home page and responds to taps on them.
public sealed partial class MainMenuViewController
{
    private void SetupChests()
    {
        // Until the player has dealt with the name popup, the slots are left alone. AskForName
        // calls this method again after completing that step.
        if (!Tutorial.HasCompletedStep(TutorialStep.InputName))
            return;
        var cache = caches.ChestCache;
        var (chests, victories, free) = (cache.MatchChests, configs.ChestConfig.VictoryChestSlotsData, cache.FreeChests);
        // A set, because the analytics only ask whether a state occurs, not how often.
        var states = chests.Select(GetChestState).ToHashSet();
        for (var number = 1; number <= View.MatchChestSlots.Length; number++)
        {
            // Slot numbers start at 1 but the array at 0, so chest 1 goes to element 0. An empty
            // slot is set up with null.
            var slot = FindMatchChest(number);
            View.MatchChestSlots[number - 1].Setup(number, slot, slot?.Chest, HandleMatchSlotClicked, configs.ChestConfig.ConvertTimeToHard);
        }
        // The mark is cleared right after the animation starts, so that later cache updates do not
        // play it again.
        if (cache.HasNewMatchChest)
        {
            AnimateChestReceived(cache.NewMatchChestSlotIndex);
            cache.InvalidateNewChestSlot();
        }
        // In this tutorial step the first chest jumps into slot 1 at each setup, as long as it is
        // the player's only chest and still locked.
        if (Tutorial.CurrentStep == TutorialStep.OpenChest
            && chests is [{ ChestId: TutorialCache.FirstChest } only]
            && GetChestState(only) == ChestState.Locked)
            AnimateChestReceived(1);
        View.VictoryChestSlot.SetupWithSlot(
            cache.VictoryChests,
            cache.VictoryChestHelper,
            victories.Cost,
            () => Open(cache.VictoryChests),
            ShowVictoryChestPeriod,
            ShowVictoriesNeeded);
        View.FreeChestSlot.SetupWithSlot(free, cache.FreeChestHelper, () => Open(cache.FreeChests), ShowFreeChestPeriod);
        // Without a victory chest helper the comparison with null is false, so no victory chest is
        // reported.
        SendChestAnalytics(states, cache.VictoryChestHelper?.Keys >= victories.Cost, free.Count > 0);
    }

    private static void SendChestAnalytics(HashSet<ChestState> states, bool victory, bool free)
    {
        // A locked chest counts only while no other is unlocking. Locked and Unlocked together
        // send two events, Locked and Unlocking together send none.
        if (states.Contains(ChestState.Locked) && !states.Contains(ChestState.Unlocking))
            Analytics.HasMatchChestToUnlock();
        if (states.Contains(ChestState.Unlocked))
            Analytics.HasMatchChestToOpen();
        if (victory)
            Analytics.HasVictoryChestToOpen();
        if (free)
            Analytics.HasFreeChestToOpen();
    }

    private ChestSlot? FindMatchChest(int number) => caches.ChestCache.MatchChests.FirstOrDefault(slot => slot.SlotId == number);

    private void AnimateChestReceived(int number) => View.MatchChestSlots[number - 1].AnimateChestReceived(View.MainPanel);

    private void HandleMatchSlotClicked(int number)
    {
        // Must work for real taps and for taps on the tutorial hint, which calls this method with
        // slot 1.
        _hint.Hide();
        // Ends here for an empty slot and for one whose chest is null, before anything is sent to
        // the analytics.
        if (FindMatchChest(number) is not { Chest: { } chest } slot)
            return;
        Analytics.ClickOpenChest(chest.ChestId, slot.Arena, slot.SecondsToUnlock);
        switch (GetChestState(slot))
        {
            case ChestState.Unlocked:
                factory.CreateChestOpeningViewControllerForChest(Wireframe, slot, chest).PresentOver(Wireframe.CurrentViewController!);
                break;
            case ChestState.Locked or ChestState.Unlocking:
                factory.CreateChestPopupViewController(Wireframe, slot, chest).PresentOver(Wireframe.CurrentViewController!);
                break;
        }
    }

    /// <summary>Opens the first of the given chests, if there are any.</summary>
    private void Open(IReadOnlyList<ChestSlot> chests)
    {
        // The pattern fails on an empty list and on a first slot without a chest, and then the tap
        // has no effect.
        if (chests is [{ Chest: { } chest } slot, ..])
            factory.CreateChestOpeningViewControllerForChest(Wireframe, slot, chest).PresentOver(Wireframe.CurrentViewController!);
    }

    private void ShowVictoriesNeeded() => ShowMessage($"Win {configs.ChestConfig.VictoryChestSlotsData.Cost} battles to open the Victory Chest.");

    private void ShowVictoryChestPeriod() =>
        ShowMessage($"You can fight for a Victory Chest every {TimeUtils.FormatTimeSpanShortestTimeLeft(configs.ChestConfig.VictoryChestSlotsData.Period)}.");

    private void ShowFreeChestPeriod() =>
        ShowMessage($"You can collect a Free Chest every {TimeUtils.FormatTimeSpanShortestTimeLeft(configs.ChestConfig.FreeChestSlotsData.Period)}.");
}
