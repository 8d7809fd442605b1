using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Queues work from any thread until the real dispatcher is there, and hands everything to it from then on.</summary>
public sealed class LazyDispatcher : IThreadDispatcher
{
    private readonly Lock _lock = new();
    private readonly List<Action<IThreadDispatcher>> _actions = [];
    private readonly List<Action<IThreadDispatcher>> _delayedActions = [];
    private IThreadDispatcher? _dispatcher;

    public void Dispatch(Action? action)
    {
        if (action != null)
            DispatchOrQueue(_actions, dispatcher => dispatcher.Dispatch(action));
    }

    public Task<T> Dispatch<T>(Func<T> func)
    {
        var work = new Task<T>(func);
        Dispatch(() => work.RunSynchronously(TaskScheduler.Default));
        return work;
    }

    public void DispatchAfter(float seconds, Action? action)
    {
        if (action != null)
            DispatchOrQueue(_delayedActions, dispatcher => dispatcher.DispatchAfter(seconds, action));
    }

    /// <summary>Installs the real dispatcher and gives it what has waited: immediate work first, then delayed work with its whole delay.</summary>
    public void SetDispatcher(IThreadDispatcher dispatcher)
    {
        lock (_lock)
        {
            _dispatcher = dispatcher;
            foreach (var dispatch in _actions.Concat(_delayedActions))
                dispatch(dispatcher);
            _actions.Clear();
            _delayedActions.Clear();
        }
    }

    private void DispatchOrQueue(List<Action<IThreadDispatcher>> queue, Action<IThreadDispatcher> dispatch)
    {
        lock (_lock)
        {
            if (_dispatcher == null)
            {
                queue.Add(dispatch);
                return;
            }
        }
        // Outside the lock: a dispatcher may run the work within this call, and that may wait for another thread's.
        dispatch(_dispatcher);
    }
}
