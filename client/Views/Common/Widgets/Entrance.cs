using System.Numerics;
using Engine.Interface;
using Engine.Tweens;

namespace Taloran.Client.Views.Common;

/// <summary>Shrinks its object to the normal size when it first appears, as if it landed on the screen.</summary>
public sealed class Entrance : Element
{
    private const float Duration = 0.25f;
    private const float StartScale = 1.3f;

    /// <summary>Seconds until the animation starts.</summary>
    public float Delay { get; set; }

    protected override void OnCreated() => Object.LocalScale = new Vector3(StartScale);

    protected override void OnStarted() => Object.TweenScale(Vector3.One, Duration).After(Delay).With(Ease.BackOut);
}
