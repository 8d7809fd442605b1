using System.Runtime.CompilerServices;
using Engine.Loop;
using Engine.Tweens;

namespace Engine;

public sealed partial class EngineHost
{
    /// <summary>Whether the running code may touch the host's objects.</summary>
    public bool OnMainThread => SynchronizationContext.Current == Work;

    /// <summary>Stops and completes tweens, and begins sequences of them.</summary>
    public TweenRunner Tweens => field ??= new TweenRunner(this);

    internal HostWork Work => field ??= new HostWork(this);

    /// <summary>Ends in the first frame after a number of milliseconds of the host's time; any thread may wait.</summary>
    public Task Delay(double milliseconds, CancellationToken token = default) => Work.Wait(Time + milliseconds / 1000, null, token);

    /// <summary>Ends in the next frame; any thread may wait for it.</summary>
    public Task NextFrame(CancellationToken token = default) => Work.Wait(0, null, token);

    /// <summary>Ends in the first frame in which a condition holds; it is tested once a frame, from the next one on.</summary>
    public Task Until(Func<bool> condition, CancellationToken token = default) => Work.Wait(0, condition, token);

    /// <summary>Runs something in the host's next frame; any thread may call this.</summary>
    public void Post(Action action) => Work.Post(static state => ((Action)state!)(), action);

    /// <summary>What follows its await runs on the host's own thread: at once if that is running, else in the next frame.</summary>
    public MainThread SwitchToMainThread() => new(this);

    /// <summary>Takes awaiting code to a host's thread. A task would not: code that began on no host's thread goes on anywhere.</summary>
    public readonly struct MainThread(EngineHost host) : INotifyCompletion
    {
        public bool IsCompleted => host.OnMainThread;

        public MainThread GetAwaiter() => this;

        public void OnCompleted(Action continuation) => host.Post(continuation);

        public void GetResult()
        {
        }
    }
}
