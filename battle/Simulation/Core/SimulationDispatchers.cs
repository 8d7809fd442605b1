using Engine.Loop;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>Does nothing itself: its event lets <see cref="SimulationClock"/> run code before all other behaviours in a tick.</summary>
[StepPhase(StepPhase.Before)]
public sealed class PreSimulationDispatcher : SimulationBehaviour
{
    protected override void Simulate(float step)
    {
    }
}

/// <summary>Does nothing itself: its event lets <see cref="SimulationClock"/> run code after all other behaviours in a tick.</summary>
[StepPhase(StepPhase.After)]
public sealed class PostSimulationDispatcher : SimulationBehaviour
{
    protected override void Simulate(float step)
    {
    }
}
