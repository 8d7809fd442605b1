using Engine;
using Engine.Loop;
using Engine.Scenes;
using Logging;
using Qel.Modules.Interface;

namespace Qel.Modules;

/// <summary>Collects actions from any thread and runs them in order on the host's main thread, in the current or next frame.</summary>
public sealed class EngineMainThreadDispatcher : Component, IThreadDispatcher
{
    private readonly Lock _lock = new();
    private List<Action> _actions = [];
    private List<Action> _dueActions = [];

    /// <summary>Whether the first error in a frame is thrown and the remaining actions are dropped. By default, errors are only logged.</summary>
    public bool ShouldThrow { get; set; }

    /// <summary>Adds a dispatcher to a starting host. The dispatcher also runs the actions that have been queued so far.</summary>
    public static EngineMainThreadDispatcher Initialize(EngineHost host)
    {
        using var _ = host.Enter();
        var dispatcher = host.Create("Qel.Modules.MainThreadDispatcher").Add<EngineMainThreadDispatcher>();
        ThreadDispatcher.Install(dispatcher);
        return dispatcher;
    }

    public void Dispatch(Action? action)
    {
        if (action == null)
            return;
        lock (_lock)
            _actions.Add(action);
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
            Dispatch(() => RunAfter(seconds, action).Detach());
    }

    protected override void OnFrame()
    {
        lock (_lock)
            (_actions, _dueActions) = (_dueActions, _actions);
        try
        {
            foreach (var action in _dueActions)
                Run(action);
        }
        finally
        {
            _dueActions.Clear();
        }
    }

    private async Task RunAfter(float seconds, Action action)
    {
        await Host.Delay(seconds * 1000);
        Run(action);
    }

    private void Run(Action action)
    {
        try
        {
            action();
        }
        catch (Exception error) when (!ShouldThrow)
        {
            Host.Log.Write(LogKind.Error, $"Exception occurred on dispatcher list: {error}");
        }
    }
}
