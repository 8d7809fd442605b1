using System.Runtime.CompilerServices;

namespace Engine.Loop;

/// <summary>
/// Awaiter that continues code on a host's thread. A task could not do this: code without a synchronization context continues on any
/// thread after awaiting a task.
/// </summary>
public readonly struct MainThread(EngineHost host) : INotifyCompletion
{
    public bool IsCompleted => host.OnMainThread;

    public MainThread GetAwaiter() => this;

    public void OnCompleted(Action continuation) => host.Post(continuation);

    public void GetResult()
    {
    }
}
