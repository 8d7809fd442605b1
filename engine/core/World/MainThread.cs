using System.Runtime.CompilerServices;

namespace Engine.Loop;

/// <summary>
/// Awaiter that continues code on a host's thread. Awaiting a task could not do this, because code that was started outside hosts
/// would continue on any thread.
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
