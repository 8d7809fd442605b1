using Engine.Loop;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>Takes its turn before every other behaviour of a tick.</summary>
[StepPhase(StepPhase.Before)]
public sealed class PreSimulationDispatcher : SimulationBehaviour
{
    protected override void Simulate(float step)
    {
    }
}

/// <summary>Takes its turn after every other behaviour of a tick.</summary>
[StepPhase(StepPhase.After)]
public sealed class PostSimulationDispatcher : SimulationBehaviour
{
    protected override void Simulate(float step)
    {
    }
}
