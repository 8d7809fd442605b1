using Engine.Physics;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Flies straight ahead and damages each enemy on the way once.</summary>
public sealed class PiercingProjectileBehaviour : ProjectileBehaviour, IVolumeListener
{
    private readonly List<ITarget> _targets = [];
    private readonly HashSet<ITarget> _hits = [];

    public void OnEntered(Collider other)
    {
        if (other.Get<ITarget>() is { } target && target.Team != Entity.Team && !_hits.Contains(target))
            _targets.Add(target);
    }

    public void OnLeft(Collider other)
    {
    }

    protected override void OnStarted()
    {
        base.OnStarted();
        Shoot();
    }

    protected override void Shoot()
    {
        base.Shoot();
        Agent.SetDestination(Entity.Position + Entity.Direction.Unit() * Entity.MaxDistance);
    }

    protected override void DealDamage()
    {
        foreach (var target in _targets)
        {
            Damage.Deal(target, Entity.AttackingDamage, Entity.DamageModifiers);
            Entity.OnHitTarget.Trigger(target.Id);
            _hits.Add(target);
        }
        _targets.Clear();
    }
}
