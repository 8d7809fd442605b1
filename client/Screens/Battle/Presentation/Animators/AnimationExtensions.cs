using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Game.Animators;

public static class AnimationExtensions
{
    /// <summary>Shows a highlight for a moment.</summary>
    /// <param name="time">The seconds in which it appears, and in which it vanishes again.</param>
    /// <param name="delay">The seconds for which it stays.</param>
    public static void FadeHighlight<T>(this T highlight, float time, float delay) where T : Component, IColored
    {
        var host = highlight.Host;
        host.Tweens.Stop(highlight);
        highlight.Object.ActiveSelf = true;
        host.Tweens.Sequence()
            .Append(highlight.TweenAlpha(1, time))
            .Wait(delay)
            .Append(highlight.TweenAlpha(0, time))
            .Call(() => highlight.Object.ActiveSelf = false);
    }
}
