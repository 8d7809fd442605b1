namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>A state that raises an event whenever it is updated.</summary>
public abstract class BaseState : IBehaviourState
{
    /// <summary>Raised at the start of each update.</summary>
    public event Action? OnUpdate;

    public virtual void EnterState()
    {
    }

    public virtual void ExitState()
    {
    }

    public virtual void UpdateState(float step) => OnUpdate?.Invoke();
}
