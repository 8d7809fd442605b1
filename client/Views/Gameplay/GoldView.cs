using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.Game.Animators;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Shows the player's gold and the progress towards the next income.</summary>
public sealed class GoldView : Element
{
    [Authored]
    private Text _counter = null!;

    [Authored]
    private Image _glow = null!;

    [Authored]
    private Image _error = null!;

    [Authored]
    private Image _fill = null!;

    private int _shown = -1;

    public int Amount
    {
        set
        {
            if (value == _shown)
                return;
            var grows = value > _shown;
            _shown = value;
            _counter.ShowNumber(value);
            Host.Tweens.Sequence()
                .Append(_counter.Object.TweenScale(new Vector3(grows ? 1.1f : 0.9f), 0.2f).With(grows ? Ease.BounceIn : Ease.BounceOut))
                .Append(_counter.Object.TweenScale(Vector3.One, 0.3f).With(grows ? Ease.BounceOut : Ease.BounceIn));
        }
    }

    /// <summary>The progress from 0 to 1.</summary>
    public float Progress
    {
        set => _fill.FillAmount = value;
    }

    public void Highlight() => _glow.Object.TweenScale(new Vector3(5.5f), 0.35f).With(Ease.SineOut).RepeatForever(backAndForth: true);

    public void RemoveHighlight()
    {
        _glow.Object.LocalScale = Vector3.One;
        Host.Tweens.Stop(_glow.Object);
    }

    /// <summary>Shows that the player does not have enough gold.</summary>
    public void HighlightError() => _error.FadeHighlight();
}
