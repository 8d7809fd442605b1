using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Raises a building's maximum health step by step until its construction time is over.</summary>
public sealed class ConstructionState(IConstructable constructable) : BaseState
{
    public event Action? OnFinished;

    public override void EnterState() => constructable.ConstructionElapsedTime = 0;

    public override void UpdateState(float step)
    {
        base.UpdateState(step);
        constructable.DoConstructionStep();
        if (constructable.HasFinishedConstruction())
        {
            constructable.OnFinishConstruction.Trigger();
            OnFinished?.Invoke();
        }
        else
            constructable.ConstructionElapsedTime += step;
    }
}
