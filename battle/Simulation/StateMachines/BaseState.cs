namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>A state with an event before each of its turns.</summary>
public abstract class BaseState : IBehaviourState
{
    /// <summary>Raised at the start of every turn.</summary>
    public event Action? OnUpdate;

    public virtual void EnterState()
    {
    }

    public virtual void ExitState()
    {
    }

    public virtual void UpdateState(float step) => OnUpdate?.Invoke();
}
