using Engine.Animation;
using Engine.Interface;

namespace Taloran.Client.Views.Core;

/// <summary>The view of a page. The animator on the same object plays its opening and closing animations.</summary>
public abstract class AnimatedPageView : View
{
    public void DoEnterAnimation() => Require<Animator>().Trigger("enter");

    public void DoExitAnimation()
    {
        // Blocks input because anything that opened now would disappear with the page.
        Require<CanvasGroup>().Interactable = false;
        Require<Animator>().Trigger("exit");
    }
}
