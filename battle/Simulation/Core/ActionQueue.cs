using Engine.Content;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>Validates and executes the orders of both teams in the tick after they arrive.</summary>
public sealed class ActionQueue : SimulationBehaviour
{
    private const string Timeout = "Timeout";
    private const string Invalid = "Invalid";

    /// <summary>The number of ticks after which an action is too old to be executed.</summary>
    [Authored(Optional = true)]
    private int _maxDelay = 70;

    private readonly Queue<(int Tick, IAction Action)> _queuedActions = [];
    private bool _open;

    /// <summary>Raised after an action has been executed.</summary>
    public event Action<IAction>? OnExecuted;

    /// <summary>Raised with the reason when an action has been rejected.</summary>
    public event Action<IAction, string>? OnCanceled;

    /// <summary>Starts accepting actions. Before the start of the battle, there is nothing that they could affect.</summary>
    public void Open() => _open = true;

    /// <summary>Queues an action for the next tick. Rejects it immediately if it is too old or if the battle has not started.</summary>
    public void Enqueue(IAction action)
    {
        if (!_open)
        {
            Cancel(action, Invalid);
            return;
        }
        var next = Clock.Tick + 1;
        // Uses 64 bits because the tick may come from a client and must not cause an overflow.
        if (next >= (long)action.Tick + _maxDelay)
        {
            Cancel(action, Timeout);
            return;
        }
        _queuedActions.Enqueue((next, action));
    }

    protected override void Simulate(float step)
    {
        // Actions that were queued during this tick have to wait until the next one.
        while (_queuedActions.TryPeek(out var next) && next.Tick <= Clock.Tick)
            Run(_queuedActions.Dequeue().Action);
    }

    private static bool Execute(IAction action)
    {
        if (!action.Validate())
            return false;
        action.Execute();
        return true;
    }

    private void Run(IAction action)
    {
        var executed = false;
        RunSafely(() => executed = Execute(action));
        RunSafely(() => Announce(action, executed));
    }

    private void Announce(IAction action, bool executed)
    {
        if (executed)
            OnExecuted?.Invoke(action);
        else
            Cancel(action, Invalid);
    }

    /// <summary>Reports exceptions of actions and listeners so that the other actions of the tick are executed anyway.</summary>
    private void RunSafely(Action work)
    {
        try
        {
            work();
        }
        catch (Exception error)
        {
            Host.Report(error, this);
        }
    }

    private void Cancel(IAction action, string reason) => OnCanceled?.Invoke(action, reason);
}
