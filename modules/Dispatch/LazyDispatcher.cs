using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Keeps work until the real dispatcher is there, and hands everything to it from then on.</summary>
public sealed class LazyDispatcher : IThreadDispatcher
{
    private readonly List<Action> _actions = [];
    private readonly List<(float Seconds, Action Action)> _delayedActions = [];
    private IThreadDispatcher? _dispatcher;

    public void Dispatch(Action? action)
    {
        if (_dispatcher != null)
            _dispatcher.Dispatch(action);
        else if (action != null)
            _actions.Add(action);
    }

    public Task<T> Dispatch<T>(Func<T> func)
    {
        if (_dispatcher != null)
            return _dispatcher.Dispatch(func);
        var work = new Task<T>(func);
        _actions.Add(() => work.RunSynchronously(TaskScheduler.Default));
        return work;
    }

    public void DispatchAfter(float seconds, Action? action)
    {
        if (_dispatcher != null)
            _dispatcher.DispatchAfter(seconds, action);
        else if (action != null)
            _delayedActions.Add((seconds, action));
    }

    /// <summary>Installs the real dispatcher and gives it what has waited: immediate work first, then delayed work with its whole delay.</summary>
    public void SetDispatcher(IThreadDispatcher dispatcher)
    {
        _dispatcher = dispatcher;
        foreach (var action in _actions)
            dispatcher.Dispatch(action);
        foreach (var (seconds, action) in _delayedActions)
            dispatcher.DispatchAfter(seconds, action);
        _actions.Clear();
        _delayedActions.Clear();
    }
}
