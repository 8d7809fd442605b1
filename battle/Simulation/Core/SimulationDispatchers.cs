using Engine.Loop;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>Runs before all other behaviours in a tick.</summary>
[StepPhase(StepPhase.Before)]
public sealed class PreSimulationDispatcher : SimulationBehaviour
{
    protected override void Simulate(float step)
    {
    }
}

/// <summary>Runs after all other behaviours in a tick.</summary>
[StepPhase(StepPhase.After)]
public sealed class PostSimulationDispatcher : SimulationBehaviour
{
    protected override void Simulate(float step)
    {
    }
}
