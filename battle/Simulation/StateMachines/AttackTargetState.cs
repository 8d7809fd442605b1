using System.Numerics;
using Engine.Physics;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Creates a projectile from its data.</summary>
public delegate ProjectileEntity? ProjectileFactory(ProjectileData data);

/// <summary>Attacks a target repeatedly. The attack cycle continues if the target changes.</summary>
public sealed class AttackTargetState : BaseState
{
    private const float ProjectileSpawnOffset = 0.5f;

    private readonly IAttacker _attacker;
    private readonly Func<ITarget?> _targetFinder;
    private readonly ProjectileFactory _projectileFactory;
    private readonly float _outOfRangeAcceptance;
    private readonly List<Collider> _reached = [];
    private float _time;
    private bool _triggeredFirstAttack;
    private bool _triggeredSecondAttack;
    private bool _triggeredShoot;

    /// <param name="targetFinder">Returns the currently best target, or null.</param>
    /// <param name="projectileFactory">Creates the projectiles of a ranged attacker.</param>
    /// <param name="outOfRangeAcceptance">Targets are still attacked up to this multiple of the attacker's range.</param>
    public AttackTargetState(
        IAttacker attacker, Func<ITarget?> targetFinder, ProjectileFactory projectileFactory, float outOfRangeAcceptance = CombatUtils.RangeTolerance)
    {
        _attacker = attacker;
        _targetFinder = targetFinder;
        _projectileFactory = projectileFactory;
        _outOfRangeAcceptance = outOfRangeAcceptance;
        attacker.OnRemovedFromState += _ => ClearTarget();
    }

    /// <summary>
    /// Raised when the target is out of reach, dying or no longer the best one. If there is no subscriber, the attacker turns to the
    /// best target.
    /// </summary>
    public event Action? OnTargetUnreachable;

    private PhysicsSpace Physics => _attacker.Object.Scene.Physics;

    /// <summary>Restarts the attack cycle.</summary>
    public void Reset()
    {
        _time = 0;
        _triggeredFirstAttack = _triggeredSecondAttack = _triggeredShoot = false;
    }

    public void ClearTarget() => PrepareTarget(null);

    public override void EnterState() => PrepareTarget(_attacker.EngagementTarget);

    public override void ExitState() => ClearTarget();

    public override void UpdateState(float step)
    {
        base.UpdateState(step);
        var target = _targetFinder();
        if (CanAttack(target))
            Attack(step);
        else if (OnTargetUnreachable != null)
            OnTargetUnreachable();
        else
            PrepareTarget(target);
    }

    public bool CanAttack(ITarget? target) =>
        target != null
        && target == _attacker.AttackingTarget
        && target.WillLive()
        && CombatUtils.IsInReach(_attacker, target, _outOfRangeAcceptance);

    /// <summary>Kills the attacker. Used for troops that die when they attack.</summary>
    public void Suicide() => _attacker.Die();

    private void PrepareTarget(ITarget? target)
    {
        _attacker.AttackingTarget?.Attackers.Remove(_attacker);
        target?.Attackers.Add(_attacker);
        _attacker.AttackingTarget = target;
    }

    private void Attack(float step)
    {
        var target = _attacker.AttackingTarget!;
        _time += step;
        if (_attacker.Shoots() && !_triggeredShoot && _time >= _attacker.ShootTriggerTime)
        {
            _attacker.OnShoot.Trigger(target.Id);
            _triggeredShoot = true;
        }
        if (!_triggeredFirstAttack && _time >= _attacker.AttackingTriggerTime)
        {
            Hit(target);
            _triggeredFirstAttack = true;
        }
        if (_attacker.HasSecondAttack() && !_triggeredSecondAttack && _time >= _attacker.SecondAttackTriggerTime)
        {
            Hit(target);
            _triggeredSecondAttack = true;
        }
        if (_time >= _attacker.AttackingDuration)
            Reset();
    }

    private void Hit(ITarget target)
    {
        _attacker.OnAttack.Trigger(target.Id);
        switch (_attacker.DamageClass)
        {
            case DamageClass.Single:
                DealDamage(target);
                break;
            case DamageClass.SplashSphere:
                Physics.OverlapSphere(target.Position, _attacker.AttackingRadius, SimulationConstants.EntityLayer, _reached);
                DealSplashDamage();
                break;
            case DamageClass.SplashBox:
                var ahead = target.Position - _attacker.Position;
                var turned = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(ahead.X, ahead.Z));
                Physics.OverlapBox(target.Position, _attacker.AttackingExtents, turned, SimulationConstants.EntityLayer, _reached);
                DealSplashDamage();
                break;
            case DamageClass.Ranged:
                ShootProjectile(target);
                break;
            case DamageClass.Suicidal:
                Suicide();
                break;
        }
    }

    private void DealSplashDamage()
    {
        foreach (var collider in _reached)
        {
            if (collider.Get<ITarget>() is { } target && target.Team != _attacker.Team)
                DealDamage(target);
        }
    }

    private void DealDamage(ITarget target) => Damage.Deal(target, _attacker.AttackingDamage, _attacker.DamageModifiers);

    private void ShootProjectile(ITarget target)
    {
        if (_attacker.ProjectileData is not { } data || _projectileFactory(data) is not { } projectile)
            return;
        projectile.Team = _attacker.Team;
        projectile.Direction = target.Position - _attacker.Position;
        projectile.Position = _attacker.Position + projectile.Direction.Unit() * ProjectileSpawnOffset;
        projectile.AttackingDamage = _attacker.AttackingDamage;
        projectile.TargetId = target.Id;
        projectile.DamageModifiers = _attacker.DamageModifiers;
        _attacker.State.Add(projectile);
    }
}
