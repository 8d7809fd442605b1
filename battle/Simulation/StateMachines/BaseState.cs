using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>A state that tells others before each of its turns.</summary>
public abstract class BaseState : IBehaviourState
{
    private SimulationWorld? _simulation;

    /// <summary>Raised at the start of every turn.</summary>
    public event Action? OnUpdate;

    protected SimulationWorld? Simulation => _simulation ??= SimulationWorld.Find();

    protected SimulationState State => Simulation?.State!;

    public virtual void EnterState()
    {
    }

    public virtual void ExitState()
    {
    }

    public virtual void UpdateState(float step) => OnUpdate?.Invoke();
}
