using System.Numerics;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Animators;

/// <summary>A projectile for the eye alone: it flies in an arc to its target and vanishes there, and the battle knows nothing of it.</summary>
public sealed class FakeProjectileController : Component
{
    // How high above the ground shots arrive.
    private const float HitHeight = 0.45f;

    /// <summary>How high the arc leads over the straight way.</summary>
    [Authored] private float _height;

    /// <summary>Turns a second; without any, the shot points where it flies.</summary>
    [Authored(Optional = true)] private float _spin;

    /// <summary>What is seen where the shot arrives.</summary>
    [Authored(Optional = true)] private Template? _effect;

    /// <summary>World units a second; without it the shot arrives when its damage does.</summary>
    [Authored(Optional = true)] private float _speed;

    /// <summary>Whether it is at its target at once.</summary>
    [Authored(Optional = true)] private bool _instant;

    [Authored] private SceneObject _body = null!;
    [Authored] private SceneObject _shadow = null!;

    private Vector3 _from;
    private Vector3 _to;
    private float _elapsed;

    /// <summary>Raised when it leaves.</summary>
    public event Action? OnStart;

    /// <summary>Raised where it arrives.</summary>
    public event Action? OnHit;

    /// <summary>The seconds of the flight, however far it leads.</summary>
    public float Time { get; set; }

    /// <summary>Whom the shot follows.</summary>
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

    /// <summary>Goes on aiming at the last place of a target that is gone.</summary>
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
        // The direction in which the arc is seen to lead.
        var direction = _to - _from;
        var rise = direction.Y + 4 * _height * (1 - 2 * progress);
        _body.LocalRotation = FieldProjection.CreateRotation(_spin > 0 ? _spin * _elapsed * MathF.Tau : FieldProjection.GetAngle(new Vector3(direction.X, rise, direction.Z)));
        _shadow.LocalRotation = FieldProjection.CreateRotation(FieldProjection.GetAngle(direction with { Y = 0 }));
    }
}
