/*
 * Shows progress towards a victory chest and routes clicks according to its state. SetupWithSlot
 * supplies the slots, the victory count and the callbacks; after that OnFrame re-evaluates the
 * state and switches panels and animation, while OnClick evaluates the same conditions to pick one
 * callback. A chest is ready when the first slot is not empty and the helper's keys reach the
 * needed number.
 */
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Home;

/// <summary>Shows the victories that count towards the next victory chest.</summary>
public sealed class VictoryChestView : Element
{
    [Authored]
    private ChestData _victoryChestData = null!;

    [Authored]
    private ChestSkeletonView _chestView = null!;

    [Authored]
    private SceneObject _notAvailablePanel = null!;

    [Authored]
    private PercentageBar _victoriesBar = null!;

    [Authored]
    private TimeRemainingPanel _timeToBeAvailable = null!;

    [Authored]
    private SceneObject _timePanel = null!;

    [Authored]
    private SceneObject _openNowPanel = null!;

    private IReadOnlyList<ChestSlot> _victorySlots = [];
    private ChestHelper? _victoryHelper;
    /// <summary>
    /// The maximum keeps the chest locked until setup supplies the real number.
    /// </summary>
    private int _neededVictories = int.MaxValue;
    /// <summary>
    /// Animation state last applied. Null matches neither true nor false, so the first frame starts
    /// an animation.
    /// </summary>
    private bool? _shaking;

    public event Action? OnOpenVictoryChest;

    public event Action? OnUnavailableVictoryChest;

    public event Action? OnLockedVictoryChest;

    /// <summary>The next victory chest to open, or null if there is none.</summary>
    public ChestSlot? NextSlot => _victorySlots.FirstOrDefault();

    public ChestSlot.ChestState CurrentState => ChestSlot.GetChestState(NextSlot);

    /// <summary>
    /// False without a helper, because comparing null with a number gives false.
    /// </summary>
    private bool HasEnoughVictories => _victoryHelper?.Keys >= _neededVictories;

    public void SetupWithSlot(
        IEnumerable<ChestSlot> slots,
        ChestHelper? chestTimer,
        int victoriesNeeded,
        Action onOpenAction,
        Action onUnavailableAction,
        Action onLockedAction)
    {
        (_victorySlots, _victoryHelper, _neededVictories) = ([.. slots], chestTimer, victoriesNeeded);
        (OnOpenVictoryChest, OnUnavailableVictoryChest, OnLockedVictoryChest) = (onOpenAction, onUnavailableAction, onLockedAction);
        // Without a helper, the timer gets the default time and the bar starts at 0 victories. The
        // bar receives its count only here, so call setup again to move it.
        _timeToBeAvailable.SetupWithExpirationTime(chestTimer?.ToBeReceivedAt ?? default);
        _victoriesBar.Setup(chestTimer?.Keys ?? 0, victoriesNeeded, false);
    }

    public void OnClick()
    {
        // Checked first, so a missing chest is reported as unavailable even if there are enough
        // victories.
        if (CurrentState == ChestSlot.ChestState.Empty)
            OnUnavailableVictoryChest?.Invoke();
        else if (HasEnoughVictories)
            OnOpenVictoryChest?.Invoke();
        else
            OnLockedVictoryChest?.Invoke();
    }

    protected override void OnFrame()
    {
        // With 5 victories needed, a chest with 3 shows the bar and the unavailable panel, and
        // with 5 the bar and the open panel. Without a chest, the time panel replaces the bar.
        var missing = CurrentState == ChestSlot.ChestState.Empty;
        var ready = !missing && HasEnoughVictories;
        (_notAvailablePanel.ActiveSelf, _openNowPanel.ActiveSelf) = (!ready, ready);
        (_timePanel.ActiveSelf, _victoriesBar.Object.ActiveSelf) = (missing, !missing);
        // Restarting the animation on every frame would hold it at its beginning, so it is set
        // only when readiness changes.
        if (ready == _shaking)
            return;
        _shaking = ready;
        _chestView.SetupInitialAnimation(ready ? _victoryChestData.ShakeAnimation : _victoryChestData.IdleAnimation, true);
    }

    protected override void OnCreated() => _chestView.SetupChest(_victoryChestData);

    protected override void OnDestroyed() => OnOpenVictoryChest = OnUnavailableVictoryChest = OnLockedVictoryChest = null;
}
