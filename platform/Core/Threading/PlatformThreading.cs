using Engine;

namespace Orvalis.Platform.Threading;

/// <summary>Says where work runs.</summary>
internal enum ThreadType
{
    Main,
    Background,
}

/// <summary>Schedules work on the host's own thread or the thread pool. Errors end the task, never the call.</summary>
internal sealed class PlatformThreading(EngineHost host)
{
    public Task Dispatch(Action action, ThreadType thread = ThreadType.Main, CancellationToken token = default) => Dispatch(
        () =>
        {
            action();
            return true;
        },
        thread,
        token);

    /// <summary>Runs something at once when the caller is on the right thread already, else as soon as that thread gets to it.</summary>
    public async Task<T> Dispatch<T>(Func<T> function, ThreadType thread = ThreadType.Main, CancellationToken token = default)
    {
        token.ThrowIfCancellationRequested();
        return thread switch
        {
            ThreadType.Main => host.OnMainThread ? function() : await Post(function, token),
            ThreadType.Background => await Task.Run(function, token),
            _ => throw new ArgumentOutOfRangeException(nameof(ThreadType), thread, "Invalid thread type."),
        };
    }

    /// <summary>Runs something after some milliseconds of the host's time.</summary>
    public async Task<T> DispatchAfter<T>(int milliseconds, Func<T> function, ThreadType thread = ThreadType.Main, CancellationToken token = default)
    {
        await host.Delay(milliseconds, token);
        return await Dispatch(function, thread, token);
    }

    private Task<T> Post<T>(Func<T> function, CancellationToken token)
    {
        var work = new Task<T>(() =>
        {
            token.ThrowIfCancellationRequested();
            return function();
        });
        host.Post(() => work.RunSynchronously(TaskScheduler.Default));
        return work;
    }
}
