using Logging;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>A state of an entity's state machine.</summary>
public interface IBehaviourState
{
    void EnterState();

    /// <summary>Updates the state. If the state was entered during this tick, the step can be 0.</summary>
    void UpdateState(float step);

    void ExitState();
}

/// <summary>Finite state machine: updates the current state of an entity.</summary>
public abstract class StateMachineBehaviour<T> : SimulationBehaviour where T : struct, Enum
{
    private const string LogTag = "StateMachineBehaviour";

    private readonly Dictionary<T, IBehaviourState> _states = [];
    private IBehaviourState? _currentState;

    public bool HasState(T key) => _states.ContainsKey(key);

    /// <summary>Returns the state with the given key, or null if it has another type. Throws if there is no such state.</summary>
    public TState? GetState<TState>(T key) where TState : class, IBehaviourState => _states[key] as TState;

    /// <summary>Returns the first state of a type, or null if there is none.</summary>
    public TState? GetState<TState>() where TState : class, IBehaviourState => GetStates<TState>().FirstOrDefault();

    public IEnumerable<TState> GetStates<TState>() where TState : class, IBehaviourState => _states.Values.OfType<TState>();

    /// <summary>Adds a state. The first one becomes the current state.</summary>
    protected TState RegisterState<TState>(T key, TState state) where TState : IBehaviourState
    {
        _states[key] = state;
        if (_currentState == null)
            RegisterDefaultState(key);
        return state;
    }

    /// <summary>Sets the current state without entering it.</summary>
    protected void RegisterDefaultState(T key) => _currentState = _states[key];

    /// <summary>Changes to another state. With <paramref name="update"/>, also updates it immediately.</summary>
    protected void ChangeState(T key, bool update)
    {
        if (!_states.TryGetValue(key, out var state))
        {
            Logger.LogWarn(LogTag, $"Tried to move to a invalid state: {key}.");
            return;
        }
        if (state == _currentState)
            return;
        _currentState?.ExitState();
        _currentState = state;
        state.EnterState();
        if (update)
            state.UpdateState(0);
    }

    protected override void Simulate(float step) => _currentState?.UpdateState(step);
}
