using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a troop. Its steps match its speed, and its strikes land when the damage is dealt.</summary>
public sealed class TroopController : EntityController<TroopEntity>
{
    // The fractions of its normal speed at which a troop starts and stops walking. With a single threshold, troops that are pushed
    // around in a crowd would keep starting and stopping.
    private const float WalkThreshold = 0.4f;
    private const float StopThreshold = 0.15f;

    // How fast the displayed speed and direction approach the real ones (exponential smoothing, per second).
    private const float SpeedResponse = 9;
    private const float TurnResponse = 6;

    // How long the sign for held troops stays after the last call to ShowHeld, in seconds.
    private const float HeldTime = 1.5f;

    // The height of the sign for held troops above the life bar.
    private const float SignHeight = 0.3f;

    [Authored] private TroopAnimator _animator = null!;
    [Authored] private Flash _flash = null!;
    [Authored] private LifeBar _lifeBar = null!;
    [Authored] private Color _highlightedColor;

    /// <summary>The sign for troops that cannot leave a fight.</summary>
    [Authored] private SceneObject _held = null!;

    /// <summary>The distance between two clouds of dust, or 0 if the troop raises none.</summary>
    [Authored(Optional = true)] private float _dustGap;

    /// <summary>How much space the troop needs, relative to a soldier.</summary>
    [Authored(Optional = true)] private float _girth = 1;

    private Crowd? _crowd;
    private Crowd.Figure _figure = null!;
    private Vector3 _velocity;
    private Vector3 _facing;
    private bool _isWalking;
    private float _walkedDistance;
    private bool _battleEnded;
    private ITarget? _opponent;
    private double _heldUntil;

    public event Action? OnAppear;

    public event Action? OnDeath;

    public event Action? OnHit;

    /// <summary>Raised when the troop's team wins the battle.</summary>
    public event Action? OnVictory;

    /// <summary>Raised when the troop's steps or wheels raise dust.</summary>
    public event Action? OnDust;

    /// <summary>Raised with the target when the troop shoots.</summary>
    public event Action<IPositionable>? OnShoot;

    /// <summary>Raised when the player gives the troop an order, before the simulation carries it out.</summary>
    public event Action? OnOrder;

    /// <summary>
    /// Whether the troop would follow an order now. It does not while it fights an enemy that it cannot pass.
    /// </summary>
    public bool FollowsOrders => Entity.TroopStatus != TroopStatus.Attacking || _opponent is { AllowBypass: true };

    public void Acknowledge() => OnOrder?.Invoke();

    /// <summary>Highlights a troop that will follow the order that the player is giving.</summary>
    public void Highlight() => (_flash.BaseGlow, _held.ActiveSelf) = (_highlightedColor, false);

    /// <summary>
    /// Marks a troop that will not follow the order that the player is giving. The mark disappears some time after the last call.
    /// </summary>
    public void ShowHeld()
    {
        RemoveHighlight();
        _held.ActiveSelf = true;
        _heldUntil = Host.Time + HeldTime;
    }

    public void RemoveHighlight() => _flash.BaseGlow = Color.Clear;

    /// <summary>Shows the troop at the end of the battle: it rests, or celebrates a victory.</summary>
    public void EndBattle(bool won)
    {
        _battleEnded = true;
        if (won)
            OnVictory?.Invoke();
    }

    protected override void OnStarted()
    {
        _animator.Team = Entity.Team;
        // Golden-ratio sequence: keeps neighbours out of step.
        _animator.Offset = Entity.Id * 0.618034f % 1;
        _lifeBar.SetUp(Entity, Entity.Team, Entity.Card.Level);
        _held.LocalPosition = _lifeBar.Object.LocalPosition + new Vector3(0, SignHeight, 0);
        _facing = Entity.Team.Orientation();
        _figure = new Crowd.Figure(_girth);
        _crowd = Crowd.Find(Host);
        _crowd?.Add(_figure);
        UpdatePosition();
        UpdateAnimation();
        if (Entity.Starting)
            OnAppear?.Invoke();
        Entity.OnWillDestroy.Action += Die;
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnAttack.Action += Attack;
        Entity.OnShoot.Action += Shoot;
    }

    protected override void OnFrame()
    {
        if (Entity.Starting || Entity.Dead())
            return;
        if (Host.Time > _heldUntil)
            _held.ActiveSelf = false;
        var previous = _figure.Position;
        UpdatePosition();
        if (Host.FrameTime > 0)
        {
            var movement = (_figure.Position - previous).OnGround();
            _velocity = Vector3.Lerp(_velocity, movement / Host.FrameTime, Math.Min(SpeedResponse * Host.FrameTime, 1));
            StirDust(movement.Length());
        }
        UpdateAnimation();
    }

    protected override void OnDestroyed() => _crowd?.Remove(_figure);

    private void UpdatePosition()
    {
        _figure.Position = new Vector2(Entity.Position.X, Entity.Position.Z);
        Object.Position = _figure.ShownPosition.OnGround();
    }

    private void UpdateAnimation()
    {
        if (_battleEnded)
        {
            // All troops face the player.
            _animator.Direction = -Vector3.UnitZ;
            (_animator.State, _animator.Speed) = (AnimatorState.Idle, 1);
            return;
        }
        var status = Entity.TroopStatus;
        if (status != TroopStatus.Attacking)
            _opponent = null;
        var relativeSpeed = _velocity.Length() / Entity.OriginalSpeed;
        // A troop that waits for an enemy has the status Moving, but does not move.
        _isWalking = status == TroopStatus.Moving && relativeSpeed > (_isWalking ? StopThreshold : WalkThreshold);
        var targetFacing = _isWalking ? _velocity : status == TroopStatus.Idle ? Entity.Team.Orientation() : Entity.Direction;
        if (targetFacing != Vector3.Zero)
            _facing = Vector3.Lerp(_facing, Vector3.Normalize(targetFacing), Math.Min(TurnResponse * Host.FrameTime, 1));
        _animator.Direction = _facing;
        _animator.State = status == TroopStatus.Attacking ? AnimatorState.Attack : _isWalking ? AnimatorState.Walk : AnimatorState.Idle;
        // Matches the steps to the speed so that the feet do not slide.
        _animator.Speed = _isWalking ? relativeSpeed : Entity.Timeline.TimeScale;
        _lifeBar.Set(Entity.HealthRatio());
    }

    private void StirDust(float distance)
    {
        _walkedDistance += distance;
        if (_dustGap <= 0 || _walkedDistance < _dustGap)
            return;
        _walkedDistance = 0;
        OnDust?.Invoke();
    }

    private void Die()
    {
        SceneAudio.Instance.PlayDeathSound();
        _lifeBar.Hide();
        _held.ActiveSelf = false;
        OnDeath?.Invoke();
        Enabled = false;
        _crowd?.Remove(_figure);
    }

    private void Attack(uint target)
    {
        _opponent = Entity.State.Get<ITarget>(target);
        if (_opponent == null)
            return;
        _animator.Seek(Entity.AttackingTriggerTime);
        SceneAudio.Instance.PlayAttackSound();
    }

    private void Shoot(uint target)
    {
        if (Entity.State.Get<IPositionable>(target) is not { } attacked)
            return;
        _animator.Seek(Entity.ShootTriggerTime);
        SceneAudio.Instance.PlayAttackSound();
        OnShoot?.Invoke(attacked);
    }
}
