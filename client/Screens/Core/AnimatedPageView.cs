using Engine.Animation;

namespace Taloran.Client.Views.Core;

/// <summary>The view of a page that comes and goes with the animator beside it.</summary>
public abstract class AnimatedPageView : View
{
    public void DoEnterAnimation() => Require<Animator>().Trigger("enter");

    public void DoExitAnimation() => Require<Animator>().Trigger("exit");
}
