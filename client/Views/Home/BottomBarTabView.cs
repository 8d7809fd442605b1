/*
 * Draws one tab with an idle and an active look, which SetActive swaps. Size and clickability are
 * set on each call, but the entrance animation plays only when the active look was hidden before.
 * OnCreated stores the icon's resting place, where the hop has to land.
 */
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Views.Home;

/// <summary>A tab that is wider and taller while its page is open.</summary>
public sealed class BottomBarTabView : Element
{
    private const float IdleWidth = 226;
    private const float ActiveWidth = 298;
    private const float Rise = 20;
    private const float RiseTime = 0.18f;
    private const float HopTime = 0.35f;
    private const float HopHeight = 14;

    [Authored]
    private SceneObject _idle = null!;

    [Authored]
    private SceneObject _active = null!;

    [Authored]
    private SceneObject _activeIcon = null!;

    private Vector3 _iconPosition;

    /// <summary>Shows whether the tab's page is open. The tab of an open page cannot be clicked.</summary>
    public void SetActive(bool active)
    {
        Require<Button>().Interactable = !active;
        Rectangle.Size = Rectangle.Size with { X = active ? ActiveWidth : IdleWidth };
        _idle.ActiveSelf = !active;
        if (_active.ActiveSelf == active)
            return;
        _active.ActiveSelf = active;
        if (!active)
            return;
        var area = _active.Rectangle!;
        area.Y = -Rise;
        // Y runs from -20 at fraction 0 to 0 at 1. BackOut passes 1 before it settles, so the look
        // overshoots a little.
        Host.Tweens.Change(area, static r => r.Y, static (r, y) => r.Y = y, (from, fraction) => from * (1 - fraction), RiseTime).With(Ease.BackOut);
        // An interrupted hop leaves the icon in mid-air, so the next one aims at the stored
        // position.
        Host.Tweens.Stop(_activeIcon);
        _activeIcon.Jump(_iconPosition, HopHeight, HopTime).With(Ease.Linear);
    }

    protected override void OnCreated() => _iconPosition = _activeIcon.LocalPosition;
}
