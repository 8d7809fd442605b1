using Engine.Animation;
using Engine.Interface;

namespace Taloran.Client.Views.Core;

/// <summary>The view of a page that comes and goes with the animator beside it.</summary>
public abstract class AnimatedPageView : View
{
    public void DoEnterAnimation() => Require<Animator>().Trigger("enter");

    public void DoExitAnimation()
    {
        // Blocks input: what is opened now would go with the page.
        Require<CanvasGroup>().Interactable = false;
        Require<Animator>().Trigger("exit");
    }
}
