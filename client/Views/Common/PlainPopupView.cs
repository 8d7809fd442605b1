using Engine.Interface;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

/// <summary>
/// A popup without a controller, for plain information. It opens when its object is activated and handles its own closing.
/// </summary>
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
        // Ignores the rest of a rapid series of clicks, which was meant for the button that opened this popup.
        Host.Interface.Pointer.IgnoreSeries();
        SceneAudio.Instance.PlayShowPopup();
        Interactable = true;
        Enter();
    }

    // Does not call the base method because OnEnabled already plays the opening animation.
    protected override void OnStarted()
    {
    }

    protected override void OnDisabled()
    {
        Host.Interface.Pointer.IgnoreSeries();
        // Makes sure that the popup is closed when the player returns to the page.
        Object.ActiveSelf = false;
    }
}
