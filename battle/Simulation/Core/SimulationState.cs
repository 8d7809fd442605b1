using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>The entities of the simulation. Assigns ids from 1, in the order in which the entities are added.</summary>
public sealed class SimulationState : State
{
    private uint _instanceId = 1;

    public override bool Add(IEntity entity)
    {
        if (entity.Id == 0)
            entity.Id = _instanceId++;
        return base.Add(entity);
    }
}
