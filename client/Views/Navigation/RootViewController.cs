using Engine.Content;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>Controls a screen that can fill the window.</summary>
public abstract class RootViewController : ViewController
{
    public void Present()
    {
        ViewObject!.ActiveSelf = true;
        Begin();
    }

    /// <summary>Dismisses and destroys the screen and everything that it presents.</summary>
    public void Destroy()
    {
        // Dismisses the screen first so that it no longer reacts if a popup calls it while closing.
        Dismiss();
        DismissRecursive(this);
        if (ViewObject is { } screen)
            screen.ActiveSelf = false;
    }

    /// <summary>Called when the window gains or loses focus.</summary>
    public virtual void OnFocusChanged(bool focus)
    {
    }

    /// <summary>Called when the window is minimised or restored. Closing the game counts as minimising.</summary>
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

/// <summary>A root controller with a view of a specific type.</summary>
public abstract class RootViewController<T>(Template template, SceneWireframe? wireframe = null, SceneObject? parent = null)
    : RootViewController where T : Component
{
    public T View { get; } = Instantiate<T>(template, parent);

    public override SceneObject? ViewObject => View.Exists() ? View.Object : null;

    public override bool HasAnimatedTranslation => View is AnimatedPageView;

    /// <summary>The router to other screens. Null if the constructor did not receive it.</summary>
    protected SceneWireframe Wireframe { get; } = wireframe!;

    public override void DoEnterAnimation() => (View as AnimatedPageView)?.DoEnterAnimation();

    public override void DoExitAnimation() => (View as AnimatedPageView)?.DoExitAnimation();
}
