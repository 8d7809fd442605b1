using System.Numerics;
using Engine.Animation;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Shows new players where to tap and how to drag. The pivot is at the fingertip.</summary>
public sealed class TutorialHand : Element
{
    private const float FadeTime = 0.5f;
    private const float DragDelay = 0.5f;

    // The minimum height at which the hand points up, as a fraction of the window's height. Further down, it would not fit under its
    // fingertip.
    private const float MinPointingUpHeight = 0.2f;

    private CanvasGroup _group = null!;
    private Animator _animator = null!;
    private Func<Vector2>? _getPosition;
    private float _progress;

    public void Setup(SceneObject parent) => Object.SetParent(parent);

    public void Show()
    {
        Object.ActiveSelf = true;
        if (_getPosition == null && Object.Position.Y < MinPointingUpHeight * Host.Display.Size.Y)
            Object.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.PI);
        Host.Tweens.Stop(_group);
        _group.TweenAlpha(1, FadeTime);
    }

    public void Hide()
    {
        Host.Tweens.Stop(_group);
        _group.TweenAlpha(0, FadeTime).Then(() => Object.ActiveSelf = false);
    }

    /// <summary>Plays the animation of a finger that starts dragging.</summary>
    public void Drag() => _animator.Trigger("drag");

    /// <summary>Repeatedly drags from one position on the screen to another. Both positions are updated in every frame.</summary>
    public void Drag(Func<Vector2> from, Func<Vector2> to, float time)
    {
        _getPosition = () => Vector2.Lerp(from(), to(), _progress);
        Show();
        Drag();
        UpdatePosition();
        Host.Tweens.Sequence()
            .Wait(DragDelay)
            .Append(Host.Tweens.Change(this, static hand => 0f, static (hand, share) => hand._progress = share, static (from, share) => share, time))
            .Call(Drag)
            .RepeatForever();
    }

    protected override void OnCreated()
    {
        (_group, _animator) = (Require<CanvasGroup>(), Require<Animator>());
        _group.Alpha = 0;
    }

    protected override void OnLateFrame() => UpdatePosition();

    private void UpdatePosition()
    {
        if (_getPosition != null)
            Object.Position = new Vector3(_getPosition(), 0);
    }
}
