using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Animators;

/// <summary>A projectile that only exists on the screen. It follows its target and has no effect on the battle.</summary>
public sealed class FakeProjectileController : Component
{
    // The height at which shots arrive.
    private const float HitHeight = 0.45f;

    /// <summary>How high the arc rises above the straight line.</summary>
    [Authored] private float _height;

    /// <summary>The number of turns per second. At 0, the projectile points in its direction of flight.</summary>
    [Authored(Optional = true)] private float _spin;

    /// <summary>The effect that is played where the projectile arrives.</summary>
    [Authored(Optional = true)] private Template? _effect;

    /// <summary>World units per second, or 0 if <see cref="Time"/> sets the duration.</summary>
    [Authored(Optional = true)] private float _speed;

    /// <summary>Whether the projectile arrives immediately.</summary>
    [Authored(Optional = true)] private bool _instant;

    [Authored] private SceneObject _body = null!;
    [Authored] private SceneObject _shadow = null!;

    private Vector3 _from;
    private Vector3 _to;
    private float _elapsed;

    /// <summary>Raised when the flight starts.</summary>
    public event Action? OnStart;

    /// <summary>Raised when the projectile arrives.</summary>
    public event Action? OnHit;

    /// <summary>The duration of the flight in seconds. Ignored if the template sets a speed or makes the projectile instant.</summary>
    public float Time { get; set; }

    /// <summary>The target, which may move during the flight.</summary>
    public IPositionable Target
    {
        get;
        set
        {
            field = value;
            UpdateTargetPosition();
        }
    } = null!;

    protected override void OnStarted()
    {
        _from = Object.Position;
        if (_instant)
            Time = 0;
        else if (_speed > 0)
            Time = Vector3.Distance(_from, _to) / _speed;
        Fly(_instant ? 1 : 0);
        OnStart?.Invoke();
    }

    protected override void OnFrame()
    {
        _elapsed += Host.FrameTime;
        if (_elapsed < Time)
        {
            Fly(_elapsed / Time);
            return;
        }
        if (_effect != null)
            Effects.Find(Host)?.Play(_effect, _to);
        OnHit?.Invoke();
        Object.Destroy();
        Enabled = false;
    }

    /// <summary>Updates the position of the target. If the target is gone, keeps its last position.</summary>
    private void UpdateTargetPosition()
    {
        if (Target.Exists())
            _to = Target.Object.Position with { Y = HitHeight };
    }

    private void Fly(float progress)
    {
        UpdateTargetPosition();
        var position = Vector3.Lerp(_from, _to, progress);
        Object.Position = position with { Y = 0 };
        _body.LocalPosition = new Vector3(0, position.Y + 4 * _height * progress * (1 - progress), 0);
        var direction = _to - _from;
        var rise = direction.Y + 4 * _height * (1 - 2 * progress);
        var angle = _spin > 0 ? _spin * _elapsed * MathF.Tau : FieldProjection.GetAngle(new Vector3(direction.X, rise, direction.Z));
        _body.LocalRotation = FieldProjection.CreateRotation(angle);
        _shadow.LocalRotation = FieldProjection.CreateRotation(FieldProjection.GetAngle(direction with { Y = 0 }));
    }
}
