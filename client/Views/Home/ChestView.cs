/*
 * Shows a chest slot by polling: Setup only stores the slot, the chest and the callbacks, and
 * OnFrame derives the state and updates the display from it. Work is split by how often it is
 * needed: UpdateState writes labels and starts the chest's animation when the state changes,
 * ShowPrice writes when the seconds change, and ShowLook runs in each frame. The Receive routine
 * takes over the chest object for a while. It uses ForcedState to make the slot look empty, and
 * _isAnimating to keep ShowLook away.
 */
using System.Collections;
using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>One of the slots for chests that were won in battle.</summary>
public sealed class ChestView : Element
{
    private const float UnlockedScale = 1.3f;
    private const float Pause = 0.5f;
    private const float PunchTime = 1;
    private const float JumpTime = 0.75f;
    private const float JumpHeight = 250;

    [Authored]
    private Look[] _looks = [];

    [Authored]
    private Image _ground = null!;

    [Authored]
    private ChestSkeletonView _chestView = null!;

    [Authored]
    private SceneObject _lockedTapToUnlockPanel = null!;

    [Authored]
    private SceneObject _lockedTimePanel = null!;

    [Authored]
    private Text[] _lockedTimesToUnlock = [];

    [Authored]
    private Text _lockedArena = null!;

    [Authored]
    private Text _unlockingChestArena = null!;

    [Authored]
    private TimeRemainingPanel _unlockingTimeToUnlock = null!;

    [Authored]
    private Text _unlockingCostToUnlock = null!;

    private Func<int, int> _convertSecondsToHard = null!;
    private ChestSlot? _chestSlot;
    private Chest? _chest;
    private int _slotNumber;
    private int _shownSeconds;
    /// <summary>
    /// True from the start of Receive until the chest has landed. It also prevents a second Receive
    /// from running at the same time.
    /// </summary>
    private bool _isAnimating;

    /// <summary>Raised with the number of the slot when the player taps it.</summary>
    public event Action<int>? OnClickAction;

    /// <summary>
    /// Written in OnFrame, so it follows a call of Setup or a new ForcedState only when the next
    /// frame is processed.
    /// </summary>
    public ChestSlot.ChestState CurrentState { get; private set; } = ChestSlot.ChestState.Empty;

    /// <summary>Unless this is None, the slot shows this state instead of its real one.</summary>
    public ChestSlot.ChestState ForcedState { get; set; }

    /// <param name="slot">The chest in the slot, or null.</param>
    /// <param name="evaluateTimeToHard">Returns the price in gems for skipping a number of seconds.</param>
    public void Setup(int number, ChestSlot? slot, Chest? chestModel, Action<int> onClickAction, Func<int, int> evaluateTimeToHard)
    {
        (_slotNumber, _chestSlot, _chest, _convertSecondsToHard) = (number, slot, chestModel, evaluateTimeToHard);
        // Assigned rather than added, so calling Setup again replaces the handler and a tap is not
        // reported twice.
        OnClickAction = onClickAction;
        _unlockingTimeToUnlock.SetupWithExpirationTime(slot?.UnlocksAt ?? default);
        // Makes ShowPrice write again even if the new chest has as many seconds left as the old
        // one, for example 600 both times.
        _shownSeconds = -1;
        if (chestModel?.ChestData is { } look)
            _chestView.SetupChest(look);
    }

    /// <summary>Makes a new chest jump into the slot.</summary>
    /// <param name="mainPanel">The chest jumps from the position of this panel.</param>
    public void AnimateChestReceived(Rectangle mainPanel)
    {
        if (!_isAnimating)
            StartRoutine(Receive(mainPanel));
    }

    public void OnClick() => OnClickAction?.Invoke(_slotNumber);

    protected override void OnFrame()
    {
        var state = ForcedState == ChestSlot.ChestState.None ? ChestSlot.GetChestState(_chestSlot) : ForcedState;
        UpdateState(state);
        if (!_isAnimating)
            ShowLook(state);
        // Both branches read the slot, so forcing Unlocking or Locked requires a chest in it.
        if (state == ChestSlot.ChestState.Unlocking)
            ShowPrice(_chestSlot!);
        else if (state == ChestSlot.ChestState.Locked)
            (_lockedTapToUnlockPanel.ActiveSelf, _lockedTimePanel.ActiveSelf) = (!_chestSlot!.MustWait, _chestSlot.MustWait);
    }

    protected override void OnDestroyed() => OnClickAction = null;

    private void UpdateState(ChestSlot.ChestState state)
    {
        if (state == CurrentState)
            return;
        CurrentState = state;
        // An empty slot keeps its old texts and animation. ShowLook hides the chest.
        if (state == ChestSlot.ChestState.Empty || _chest?.ChestData is not { } look)
            return;
        var arena = $"Arena {_chestSlot!.Arena}";
        (_lockedArena.Content, _unlockingChestArena.Content) = (arena, arena);
        foreach (var text in _lockedTimesToUnlock)
            text.Content = TimeUtils.FormatTimeSpanShortestTimeLeft(_chest.DelayToOpen);
        _chestView.SetupInitialAnimation(state == ChestSlot.ChestState.Unlocked ? look.ShakeAnimation : look.IdleAnimation, true);
    }

    private void ShowLook(ChestSlot.ChestState state)
    {
        foreach (var look in _looks)
        {
            look.Content.ActiveSelf = look.State == state;
            if (look.State == state)
                _ground.Sprite = look.Ground;
        }
        _chestView.Object.ActiveSelf = state != ChestSlot.ChestState.Empty;
        // Resets the scale in each frame, which would cancel the punch in Receive if it ran during
        // the animation.
        _chestView.Object.LocalScale = new Vector3(state == ChestSlot.ChestState.Unlocked ? UnlockedScale : 1);
    }

    private void ShowPrice(ChestSlot slot)
    {
        var seconds = slot.SecondsToUnlock;
        if (seconds == _shownSeconds)
            return;
        _shownSeconds = seconds;
        _unlockingCostToUnlock.Content = StringUtils.GetSpacedString(_convertSecondsToHard(seconds));
    }

    /// <summary>
    /// Hides the chest, waits, then lets it punch for 1 second and jump for 0.75. With the pause of
    /// 0.5 it lands after about 2.25 seconds.
    /// </summary>
    private IEnumerator Receive(Rectangle mainPanel)
    {
        _isAnimating = true;
        // OnFrame sets CurrentState to Empty during the pause. When the force ends, the real state
        // counts as a change, and UpdateState writes the new chest's labels.
        ForcedState = ChestSlot.ChestState.Empty;
        ShowLook(ForcedState);
        yield return Pause;
        var chest = _chestView.Object;
        // Read before the chest is moved to the panel, because the jump has to end here.
        var place = chest.LocalPosition;
        chest.Position = mainPanel.Object.Position;
        ForcedState = ChestSlot.ChestState.None;
        // ShowLook has hidden the chest and does not run during the flight, so it must be shown
        // here.
        chest.ActiveSelf = true;
        Host.Tweens.Sequence()
            .Append(chest.PunchScale(new Vector3(0.3f), PunchTime, swings: 4))
            .Append(chest.Jump(place, JumpHeight, JumpTime).With(Ease.QuadOut))
            .Call(() =>
            {
                // From the next frame on, ShowLook replaces the empty background with that of the
                // real state.
                _isAnimating = false;
                SceneAudio.Instance.PlayReceivedChestSound();
            });
    }

    /// <summary>What the slot shows in one of its states: the background and the content in front of the chest.</summary>
    private sealed record Look(ChestSlot.ChestState State, Sprite Ground, SceneObject Content);
}
