using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using static Taloran.Client.Metagame.Model.ChestSlot;

namespace Taloran.Client.Views.Chests;

/// <summary>Shows the possible contents of a chest and what the player can do with it now.</summary>
public sealed class ChestPopupView : AnimatedView
{
    private const string TutorialChest = "tutorial";

    [Authored]
    private ChestSkeletonView _chestSkeleton = null!;

    [Authored]
    private Text _chestNameText = null!;

    [Authored]
    private Text _chestArenaText = null!;

    [Authored]
    private Text _lootCardsText = null!;

    [Authored]
    private Text _lootSoftText = null!;

    [Authored]
    private Text _lootHardText = null!;

    [Authored]
    private GuaranteedCardsView[] _guarantees = [];

    [Authored]
    private SceneObject _guaranteedPanel = null!;

    [Authored]
    private SceneObject _unlockButton = null!;

    [Authored]
    private Text _unlockTimeToUnlockText = null!;

    [Authored]
    private SceneObject _unlockBlockedButton = null!;

    [Authored]
    private SceneObject _unlockingButton = null!;

    [Authored]
    private Text _unlockingTimeRemainingText = null!;

    [Authored]
    private SceneObject _hurryButton = null!;

    [Authored]
    private Text _hurryCostText = null!;

    [Authored]
    private SceneObject _openButton = null!;

    private ChestSlot? _slot;
    private Chest _chest = null!;
    private Func<int, int> _convertTimeToHard = null!;
    private long _shownSecond;

    public event Action? OnUnlockAction;

    public event Action? OnHurryAction;

    public event Action? OnOpenAction;

    /// <summary>The buttons that the tutorial's hand can point at.</summary>
    public IEnumerable<SceneObject> HintedButtons => [_unlockButton, _hurryButton, _openButton];

    /// <summary>Shows one of the player's chests and follows its state.</summary>
    /// <param name="convertTimeToHard">Returns the price in gems for skipping a number of seconds.</param>
    public void Setup(ChestSlot slot, Chest chest, Func<int, int> convertTimeToHard)
    {
        (_slot, _convertTimeToHard) = (slot, convertTimeToHard);
        SetupLoot(chest, $"Arena {slot.Arena}");
        _unlockTimeToUnlockText.Content = TimeUtils.FormatTimeSpanShortestTimeLeft(chest.DelayToOpen);
        UpdateView();
    }

    /// <summary>Shows a chest for sale.</summary>
    public void SetupWithOrder(Chest chest, int arena, int hardPrice)
    {
        SetupLoot(chest, $"Arena {arena}");
        ShowButtons(_hurryButton);
        _hurryCostText.Content = StringUtils.GetSpacedString(hardPrice);
    }

    /// <summary>Shows a prize of the league. A tap outside the popup does not close it.</summary>
    public void SetupLeagueReward(Chest chest, int position)
    {
        SetupLoot(chest, $"RANKED #{position} LAST SEASON");
        _chestNameText.Content = "Bramble League Reward";
        ShowButtons(_openButton);
        BackgroundButton!.Interactable = false;
    }

    /// <summary>Returns the current price for opening the chest immediately.</summary>
    public int GetCostToHurry() => _convertTimeToHard(_slot!.SecondsToUnlock);

    public void OnUnlockClick() => OnUnlockAction?.Invoke();

    public void OnHurryClick() => OnHurryAction?.Invoke();

    public void OnOpenClick() => OnOpenAction?.Invoke();

    protected override void OnFrame()
    {
        base.OnFrame();
        var second = AppDateTime.UtcNow.ToEpoch();
        if (_slot == null || second == _shownSecond)
            return;
        _shownSecond = second;
        UpdateView();
    }

    private static void Show(Text text, bool shown, string content)
    {
        text.Object.Parent!.ActiveSelf = shown;
        text.Content = content;
    }

    private static string Describe(MinMax range) => range.Min == range.Max
        ? StringUtils.GetSpacedString(range.Min)
        : $"{StringUtils.GetSpacedString(range.Min)} - {StringUtils.GetSpacedString(range.Max)}";

    private void SetupLoot(Chest chest, string subtitle)
    {
        _chest = chest;
        if (chest.ChestData is { } look)
        {
            _chestSkeleton.SetupChest(look);
            _chestSkeleton.SetupInitialAnimation(look.IdleAnimation, true);
            _chestNameText.Content = look.ChestName.ToUpperInvariant();
        }
        _chestArenaText.Content = subtitle;
        Show(_lootCardsText, chest.TotalCards > 0, $"x{StringUtils.GetSpacedString(chest.TotalCards)}");
        Show(_lootSoftText, chest.SoftReward.Max > 0, Describe(chest.SoftReward));
        Show(_lootHardText, chest.HardReward.Max > 0, Describe(chest.HardReward));
        foreach (var guarantee in _guarantees)
            guarantee.Setup(chest);
        _guaranteedPanel.ActiveSelf = _guarantees.Any(static guarantee => guarantee.Object.ActiveSelf);
    }

    private void UpdateView()
    {
        var state = GetChestState(_slot);
        switch (state)
        {
            case ChestState.Locked when !_slot!.MustWait:
                ShowButtons(_unlockButton);
                break;
            case ChestState.Locked when _chest.ChestId == TutorialChest:
                ShowButtons(_unlockBlockedButton);
                break;
            case ChestState.Locked:
                ShowButtons(_unlockBlockedButton, _hurryButton);
                break;
            case ChestState.Unlocking:
                ShowButtons(_unlockingButton, _hurryButton);
                _unlockingTimeRemainingText.Content = TimeUtils.FormatTimeSpanShorterTimeLeft(_slot!.UnlocksAt - AppDateTime.UtcNow);
                break;
            default:
                ShowButtons(_openButton);
                return;
        }
        _hurryCostText.Content = StringUtils.GetSpacedString(GetCostToHurry());
    }

    private void ShowButtons(params ReadOnlySpan<SceneObject> shown)
    {
        foreach (var button in new[] { _unlockButton, _unlockBlockedButton, _unlockingButton, _hurryButton, _openButton })
            button.ActiveSelf = shown.Contains(button);
    }
}
