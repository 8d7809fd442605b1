using System.Numerics;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Tells a <see cref="KnockBackBehaviour"/> which targets were hit, and how far to throw them back.</summary>
public abstract class KnockBackBinder : Component
{
    /// <summary>Triggered with the id of each target that was hit.</summary>
    public abstract ITrigger<uint> KnockBackTrigger { get; }

    /// <summary>Returns the displacement for a target at the given position.</summary>
    public abstract Func<Vector3, Vector3> KnockBackOffsetFunc { get; }
}

/// <summary>Throws targets back by their distance from the attacker.</summary>
public sealed class KnockBackOnAttack : KnockBackBinder
{
    private IAttacker _attacker = null!;

    public override ITrigger<uint> KnockBackTrigger => _attacker.OnAttack;

    public override Func<Vector3, Vector3> KnockBackOffsetFunc => position => position - _attacker.Position;

    protected override void OnCreated() => _attacker = Require<IAttacker>();
}

/// <summary>Throws targets back by half their distance from the projectile.</summary>
public sealed class KnockBackOnProjectileHit : KnockBackBinder
{
    private const float Strength = 0.5f;

    private ProjectileEntity _projectile = null!;

    public override ITrigger<uint> KnockBackTrigger => _projectile.OnHitTarget;

    public override Func<Vector3, Vector3> KnockBackOffsetFunc => position => (position - _projectile.Position) * Strength;

    protected override void OnCreated() => _projectile = Require<ProjectileEntity>();
}
