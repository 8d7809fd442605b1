/*
 * Shows the free chest as available or not, based on the slots given to SetupWithSlot. The display
 * is a snapshot: nothing here polls, so SetupWithSlot must be called again when a chest arrives or
 * is opened. The same list decides which of the two callbacks a click invokes.
 */
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Views.Home;

/// <summary>Shows that there is a free chest, or when the next one arrives.</summary>
public sealed class FreeChestView : Element
{
    private static readonly Color Missing = Color.Parse("#00000059");
    private static readonly Color Unavailable = Color.Parse("#808080B0");

    [Authored]
    private ChestData _freeChestData = null!;

    [Authored]
    private ChestSkeletonView _chestView = null!;

    [Authored]
    private SceneObject _notAvailablePanel = null!;

    [Authored]
    private TimeRemainingPanel _timeToBeAvailable = null!;

    [Authored]
    private SceneObject _openNowPanel = null!;

    /// <summary>Shows whether there is a second free chest. Null if the layout has no room for it.</summary>
    [Authored(Optional = true)]
    private Image? _secondChest;

    private IReadOnlyList<ChestSlot> _freeSlots = [];

    public event Action? OnOpenFreeChest;

    public event Action? OnUnavailableFreeChest;

    /// <summary>
    /// Counts the slots without looking at their state.
    /// </summary>
    public bool HasUnlockedFreeChest => _freeSlots.Count > 0;

    public void SetupWithSlot(IEnumerable<ChestSlot> slots, ChestHelper? chestTimer, Action onOpenAction, Action onUnavailableAction)
    {
        // Copied first, because the lines below read HasUnlockedFreeChest. No slot greys the chest
        // and darkens the second one, one slot lights only the first, and two light both.
        _freeSlots = [.. slots];
        (_notAvailablePanel.ActiveSelf, _openNowPanel.ActiveSelf) = (!HasUnlockedFreeChest, HasUnlockedFreeChest);
        _chestView.Color = HasUnlockedFreeChest ? Color.White : Unavailable;
        _secondChest?.Color = _freeSlots.Count > 1 ? Color.White : Missing;
        // Without a timer, the panel gets the default time.
        _timeToBeAvailable.SetupWithExpirationTime(chestTimer?.ToBeReceivedAt ?? default);
        (OnOpenFreeChest, OnUnavailableFreeChest) = (onOpenAction, onUnavailableAction);
    }

    public void OnClick() => (HasUnlockedFreeChest ? OnOpenFreeChest : OnUnavailableFreeChest)?.Invoke();

    protected override void OnCreated()
    {
        _chestView.SetupChest(_freeChestData);
        _chestView.SetupInitialAnimation(_freeChestData.IdleAnimation, true);
    }

    /// <summary>
    /// Drops both handlers, so the destroyed view no longer refers to its owner.
    /// </summary>
    protected override void OnDestroyed() => OnOpenFreeChest = OnUnavailableFreeChest = null;
}
