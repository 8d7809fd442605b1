using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Game.Animators;

public static class AnimationExtensions
{
    private const float PopTime = 0.3f;
    private const float HighlightTime = 0.5f;
    private const float WobbleTime = 0.4f;

    /// <summary>Makes an object pop up, stay for a while and shrink away again.</summary>
    /// <param name="time">How long the object stays at its full size, in seconds.</param>
    /// <param name="delay">Seconds until it appears.</param>
    public static void PopUp(this SceneObject target, float time, float delay = 0)
    {
        target.Host.Tweens.Stop(target);
        target.ActiveSelf = true;
        target.LocalScale = Vector3.Zero;
        target.Host.Tweens.Sequence(target)
            .Wait(delay)
            .Append(target.TweenScale(Vector3.One, PopTime).With(Ease.BackOut))
            .Wait(time)
            .Append(target.TweenScale(Vector3.Zero, PopTime).With(Ease.BackIn));
    }

    /// <summary>Wobbles a text element to draw attention to it.</summary>
    /// <param name="growth">How much the text grows, as a fraction of its size.</param>
    public static void Wobble(this SceneObject text, float growth)
    {
        // A wobble that has not ended yet simply continues.
        if (text.LocalScale == Vector3.One)
            text.PunchScale(new Vector3(growth), WobbleTime, swings: 5);
    }

    /// <summary>Fades in a highlight and soon fades it out again.</summary>
    public static void FadeHighlight<T>(this T highlight) where T : Component, IColored
    {
        var host = highlight.Host;
        host.Tweens.Stop(highlight);
        highlight.Object.ActiveSelf = true;
        host.Tweens.Sequence()
            .Append(highlight.TweenAlpha(1, HighlightTime))
            .Wait(HighlightTime)
            .Append(highlight.TweenAlpha(0, HighlightTime))
            .Call(() => highlight.Object.ActiveSelf = false);
    }
}
