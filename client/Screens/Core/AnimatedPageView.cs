using Engine.Animation;
using Engine.Content;

namespace Taloran.Client.Views.Core;

/// <summary>The view of a page that comes and goes with an animation of its own.</summary>
public abstract class AnimatedPageView : View
{
    [Authored]
    private Animator _transitionAnimator = null!;

    public void DoEnterAnimation() => _transitionAnimator.Trigger("enter");

    public void DoExitAnimation() => _transitionAnimator.Trigger("exit");
}
