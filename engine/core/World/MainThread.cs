using System.Runtime.CompilerServices;

namespace Engine.Loop;

/// <summary>Awaiter that takes code to a host's thread. A task would not: code that began on no host's thread goes on anywhere.</summary>
public readonly struct MainThread(EngineHost host) : INotifyCompletion
{
    public bool IsCompleted => host.OnMainThread;

    public MainThread GetAwaiter() => this;

    public void OnCompleted(Action continuation) => host.Post(continuation);

    public void GetResult()
    {
    }
}
