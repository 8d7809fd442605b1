using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Queues actions from any thread until the real dispatcher exists. From then on, passes all actions to it.</summary>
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

    /// <summary>
    /// Sets the real dispatcher and passes on the queued actions: first the immediate ones, then the delayed ones, whose delays only start now.
    /// </summary>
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
        // Outside the lock because a dispatcher may run the action within this call. The action may then wait for another thread that needs the
        // lock.
        dispatch(_dispatcher);
    }
}
