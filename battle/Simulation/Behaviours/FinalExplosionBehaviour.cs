using Engine.Physics;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Damages the enemies around a unit when it dies.</summary>
public sealed class FinalExplosionBehaviour : SimulationBehaviour
{
    private readonly List<Collider> _reached = [];
    private IExplosible _explosible = null!;

    protected override void OnCreated() => _explosible = Require<IExplosible>();

    protected override void OnStarted() => _explosible.OnWillDestroy.Action += Explode;

    protected override void OnDestroyed() => _explosible.OnWillDestroy.Action -= Explode;

    protected override void Simulate(float step)
    {
    }

    private void Explode()
    {
        Physics.OverlapSphere(_explosible.Position, _explosible.ExplosionRadius, SimulationConstants.EntityLayer, _reached);
        foreach (var collider in _reached)
        {
            if (collider.Get<ITarget>() is { } target && target.Team != _explosible.Team)
                target.ScheduleDamage(_explosible.ExplosionDamage);
        }
        _explosible.OnExplosion.Trigger();
    }
}
