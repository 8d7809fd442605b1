using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>Drives a screen that can fill the window by itself and hears what happens to the window.</summary>
public abstract class RootViewController : ViewController
{
    public void Present()
    {
        ViewObject!.ActiveSelf = true;
        Begin();
    }

    /// <summary>Ends the screen with all that it presents.</summary>
    public void Destroy()
    {
        Dismiss();
        // After the screen's own end: popups may still call the screens below them.
        DismissRecursive(this);
        if (ViewObject is { } screen)
            screen.ActiveSelf = false;
    }

    /// <summary>Called when the window gains or loses the player's input.</summary>
    public virtual void OnFocusChanged(bool focus)
    {
    }

    /// <summary>Called when the window is minimised or the system sleeps, and again when it is back.</summary>
    public virtual void OnPauseChanged(bool pause)
    {
    }

    private static void DismissRecursive(ViewController controller)
    {
        if (controller.PresentedViewController is { } presented)
        {
            DismissRecursive(presented);
            controller.DismissViewController(presented);
        }
        controller.DestroyView();
    }
}

/// <summary>A root controller that knows its screen's view and the router that presents it.</summary>
public abstract class RootViewController<T>(Template template, SceneWireframe? wireframe = null, SceneObject? parent = null)
    : RootViewController where T : Component
{
    public T View { get; } = Instantiate<T>(template, parent);

    public override SceneObject? ViewObject => View.Exists() ? View.Object : null;

    public override bool HasAnimatedTranslation => View is AnimatedPageView;

    /// <summary>The router, for screens that lead on to others.</summary>
    protected SceneWireframe Wireframe { get; } = wireframe!;

    public override void DoEnterAnimation() => (View as AnimatedPageView)?.DoEnterAnimation();

    public override void DoExitAnimation() => (View as AnimatedPageView)?.DoExitAnimation();
}
