using Engine.Content;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Applies the scheduled damage to an entity and destroys it when it has no health left.</summary>
public sealed class DamageableBehaviour : SimulationBehaviour
{
    [Authored(Optional = true)]
    private float _destroyTime = 2;

    private IDamageable _damageable = null!;

    protected override void OnCreated() => _damageable = Require<IDamageable>();

    protected override void Simulate(float step)
    {
        if (_damageable.ScheduledDamage.Count > 0)
        {
            _damageable.InflictDamage(_damageable.TotalScheduledDamage());
            _damageable.ScheduledDamage.Clear();
        }
        if (_damageable.Dead())
            _damageable.Destroy(_destroyTime);
    }
}
