using Engine.Interface;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>A popup that needs no controller, as it only tells something: who activates its object opens it, and it closes by itself.</summary>
public sealed class PlainPopupView : AnimatedView
{
    public override void OnCloseClick()
    {
        SceneAudio.Instance.PlayClosePopup();
        Interactable = false;
        Exit(() => Object.ActiveSelf = false);
    }

    protected override void OnEnabled()
    {
        // Who clicks again and again opens it, and does nothing on it.
        Host.Interface.Pointer.IgnoreSeries();
        SceneAudio.Instance.PlayShowPopup();
        Interactable = true;
        Enter();
    }

    // It enters each time, not only at first.
    protected override void OnStarted()
    {
    }

    protected override void OnDisabled()
    {
        Host.Interface.Pointer.IgnoreSeries();
        // Whoever comes back to a page does not find it open.
        Object.ActiveSelf = false;
    }
}
