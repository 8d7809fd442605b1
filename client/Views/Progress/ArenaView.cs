using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Data;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Progress;

/// <summary>Shows one arena, and the road that leads through all arenas.</summary>
public sealed class ArenaView : AnimatedView
{
    private const float ScrollTime = 0.33f;
    private const float JumpTime = 0.4f;
    private const float JumpHeight = 50;

    [Authored]
    private Text _arenaNumber = null!;

    [Authored]
    private Text _arenaName = null!;

    [Authored]
    private Image _arenaBackground = null!;

    [Authored]
    private Image _arenaLockedBackground = null!;

    [Authored]
    private Image _arenaLockImage = null!;

    [Authored]
    private SceneObject _nextArenaButton = null!;

    [Authored]
    private SceneObject _previousArenaButton = null!;

    [Authored]
    private ScrollArea _arenaScrollView = null!;

    [Authored]
    private SceneObject _noCards = null!;

    private float _lockedAlpha;

    /// <summary>Whether the player can close the screen or look at another arena.</summary>
    public bool CanClose { get; private set; } = true;

    public event Action? OnNextArenaCallback;

    public event Action? OnPreviousArenaCallback;

    /// <summary>The arenas on the road.</summary>
    [Authored]
    public ScrollableCellGrid ArenaCellCollection { get; private set; } = null!;

    /// <summary>The cards that the displayed arena unlocks.</summary>
    [Authored]
    public ScrollableCellGrid OwnedCellCollection { get; private set; } = null!;

    /// <param name="reached">Whether the player has reached the arena.</param>
    public void SetupArenaInfo(ArenaInfoData arena, bool reached, bool hasPrevious, bool hasNext, bool hasCards)
    {
        _noCards.ActiveSelf = !hasCards;
        (_arenaNumber.Content, _arenaName.Content, _arenaBackground.Sprite) = ($"Arena {arena.Number}", arena.ArenaName.ToUpperInvariant(), arena.Sprite);
        (_previousArenaButton.ActiveSelf, _nextArenaButton.ActiveSelf) = (hasPrevious, hasNext);
        ShowLock(!reached);
    }

    /// <summary>Scrolls the road so that a badge is as close to the centre as possible.</summary>
    public void ScrollTo(ArenaBadgeController badge)
    {
        Host.Interface.Arrange();
        var (content, view) = (_arenaScrollView.Content!, _arenaScrollView.Rectangle);
        var wanted = view.Size.X / 2 - (badge.Object.LocalPosition.X - content.Area.Min.X);
        var place = Math.Clamp(wanted, Math.Min(view.Size.X - content.Size.X, 0), 0);
        content.Object.TweenLocalPosition(content.Object.LocalPosition + new Vector3(place - content.Offset.X, 0, 0), ScrollTime);
    }

    /// <summary>Plays the animation that unlocks the displayed arena. Players cannot leave until it is complete.</summary>
    /// <param name="badge">The arena's badge on the road.</param>
    public void PlayArenaPromotion(ArenaBadgeController badge)
    {
        CanClose = false;
        ShowLock(true);
        var shield = _arenaLockImage.Object;
        Host.Tweens.Sequence()
            .Insert(1, _arenaLockedBackground.TweenAlpha(0, 1))
            .Insert(0.9f, shield.TweenScale(new Vector3(1.3f), 0.28f))
            .Insert(1.18f, shield.TweenScale(Vector3.Zero, 0.34f).With(Ease.BackIn))
            .Wait(0.5f)
            .Call(() =>
            {
                ShowLock(false);
                CanClose = true;
                badge.Object.Jump(badge.Object.LocalPosition, JumpHeight, JumpTime);
            });
    }

    public override void OnCloseClick()
    {
        if (CanClose)
            base.OnCloseClick();
    }

    public void OnNextArena()
    {
        if (CanClose)
            OnNextArenaCallback?.Invoke();
    }

    public void OnPreviousArena()
    {
        if (CanClose)
            OnPreviousArenaCallback?.Invoke();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _lockedAlpha = _arenaLockedBackground.Color.A;
    }

    private void ShowLock(bool shown)
    {
        _arenaLockedBackground.Object.ActiveSelf = shown;
        _arenaLockedBackground.Color = _arenaLockedBackground.Color.WithAlpha(_lockedAlpha);
        _arenaLockImage.Object.LocalScale = Vector3.One;
    }
}
