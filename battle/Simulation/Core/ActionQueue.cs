using Engine.Content;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>Command queue: runs the orders of both sides in the tick after they arrive, each validated again at that moment.</summary>
public sealed class ActionQueue : SimulationBehaviour
{
    private const string Timeout = "Timeout";
    private const string Invalid = "Invalid";

    /// <summary>How many ticks after its issue an action may still arrive.</summary>
    [Authored(Optional = true)]
    private int _maxDelay = 70;

    private readonly Queue<(int Tick, IAction Action)> _queuedActions = [];
    private bool _open;

    /// <summary>Raised when an action was carried out.</summary>
    public event Action<IAction>? OnExecuted;

    /// <summary>Raised when an action was refused, with the reason.</summary>
    public event Action<IAction, string>? OnCanceled;

    /// <summary>Accepts actions from now on; before the battle has started there is nothing they could act on.</summary>
    public void Open() => _open = true;

    /// <summary>Files an action for the next tick, or refuses it at once.</summary>
    public void Enqueue(IAction action)
    {
        if (!_open)
        {
            Cancel(action, Invalid);
            return;
        }
        var next = Clock.Tick + 1;
        // In 64 bits against overflow, as the tick may come from a client.
        if (next >= (long)action.Tick + _maxDelay)
        {
            Cancel(action, Timeout);
            return;
        }
        _queuedActions.Enqueue((next, action));
    }

    protected override void Simulate(float step)
    {
        // What the actions of this tick bring about waits for the next one.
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

    /// <summary>Error isolation: neither a broken command nor a broken listener may take the other commands of a tick along.</summary>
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
