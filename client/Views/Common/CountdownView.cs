using System.Collections;
using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Loop;
using Engine.Tweens;

namespace Taloran.Client.Views.Common;

/// <summary>Shows a number or a short message in large letters in the middle of the screen.</summary>
public sealed class CountdownView : Element
{
    private const float CountTime = 1;
    private const float CountScaleTime = 0.5f;
    private const float FadeTime = 0.5f;

    [Authored]
    private Text _label = null!;

    [Authored]
    private CountdownColor[] _countdownColors = [];

    [Authored]
    private Color _textColor;

    private Routine? _ending;

    /// <summary>Shows a number for one second. Its colour depends on the number.</summary>
    public void Show(int count, Action? callback = null) =>
        Show($"{count}", Array.Find(_countdownColors, color => color.Count >= count).Color, CountTime, CountScaleTime, callback);

    public void Show(string message, float time, float scaleTime, Action? callback = null) => Show(message, _textColor, time, scaleTime, callback);

    /// <param name="time">Seconds until the text starts to fade.</param>
    /// <param name="scaleTime">How long the text takes to grow, in seconds.</param>
    /// <param name="callback">Called when the text starts to fade, unless another message has replaced it by then.</param>
    public void Show(string message, Color color, float time, float scaleTime, Action? callback = null)
    {
        _ending?.Stop();
        Host.Tweens.Stop(_label);
        Host.Tweens.Stop(_label.Object);
        (_label.Content, _label.Color) = (message, color);
        _label.Object.LocalScale = Vector3.Zero;
        _label.Object.ActiveSelf = true;
        _label.Object.TweenScale(Vector3.One, scaleTime).With(Ease.BackOut);
        _ending = StartRoutine(FadeOut(time, callback));
    }

    private IEnumerator FadeOut(float time, Action? callback)
    {
        yield return time;
        _label.TweenAlpha(0, FadeTime);
        callback?.Invoke();
    }

    /// <summary>The colour of numbers up to <see cref="Count"/>. If several colours apply to a number, the first one is used.</summary>
    public readonly record struct CountdownColor(int Count, Color Color);
}
