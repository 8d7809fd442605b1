using Logging;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>A state of an entity's state machine.</summary>
public interface IBehaviourState
{
    void EnterState();

    /// <summary>Does one turn of the work; a state entered in mid-turn may get one with a step of 0.</summary>
    void UpdateState(float step);

    void ExitState();
}

/// <summary>Finite state machine: runs the one state an entity is in.</summary>
public abstract class StateMachineBehaviour<T> : SimulationBehaviour where T : struct, Enum
{
    private const string LogTag = "StateMachineBehaviour";

    private readonly Dictionary<T, IBehaviourState> _states = [];
    private IBehaviourState? _currentState;

    public bool HasState(T key) => _states.ContainsKey(key);

    /// <summary>The state under a key if it has that type, else null; the key must be registered.</summary>
    public TState? GetState<TState>(T key) where TState : class, IBehaviourState => _states[key] as TState;

    /// <summary>The first state of a type, or null.</summary>
    public TState? GetState<TState>() where TState : class, IBehaviourState => GetStates<TState>().FirstOrDefault();

    public IEnumerable<TState> GetStates<TState>() where TState : class, IBehaviourState => _states.Values.OfType<TState>();

    /// <summary>Adds a state; the first one becomes the current one.</summary>
    protected TState RegisterState<TState>(T key, TState state) where TState : IBehaviourState
    {
        _states[key] = state;
        if (_currentState == null)
            RegisterDefaultState(key);
        return state;
    }

    /// <summary>Makes a state the current one without entering it.</summary>
    protected void RegisterDefaultState(T key) => _currentState = _states[key];

    /// <summary>Moves to another state, which with <paramref name="update"/> takes its first turn at once.</summary>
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
