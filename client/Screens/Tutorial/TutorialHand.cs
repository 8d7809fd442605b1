using System.Numerics;
using Engine.Animation;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;

namespace Taloran.Client.Views.Tutorial;

/// <summary>Shows new players where to tap and how to drag. Its finger tip is at its pivot.</summary>
public sealed class TutorialHand : Element
{
    private const float FadeTime = 0.5f;
    private const float DragDelay = 0.5f;

    private CanvasGroup _group = null!;
    private Animator _animator = null!;
    private Tween? _sequence;

    public void Setup(SceneObject parent) => Object.SetParent(parent);

    public void Show()
    {
        Object.ActiveSelf = true;
        Host.Tweens.Stop(_group);
        _group.TweenAlpha(1, FadeTime);
    }

    public void Hide()
    {
        Host.Tweens.Stop(_group);
        _group.TweenAlpha(0, FadeTime).Then(() => Object.ActiveSelf = false);
    }

    /// <summary>Plays how a finger takes hold.</summary>
    public void Drag() => _animator.Trigger("drag");

    /// <summary>Drags from where the hand is to another place of the screen, again and again.</summary>
    public void Drag(Vector2 to, float time)
    {
        Show();
        Drag();
        _sequence?.Stop();
        _sequence = Host.Tweens.Sequence()
            .Wait(DragDelay)
            .Append(Object.TweenPosition(new Vector3(to, 0), time))
            .Call(Drag)
            .RepeatForever();
    }

    protected override void OnCreated()
    {
        (_group, _animator) = (Require<CanvasGroup>(), Require<Animator>());
        _group.Alpha = 0;
    }

    protected override void OnDestroyed() => _sequence?.Stop();
}
