using Engine;

namespace Orvalis.Platform.Threading;

internal enum ThreadType
{
    Main,
    Background,
}

/// <summary>Runs work on the host's main thread or on the thread pool. Errors end up in the returned task.</summary>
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

    /// <summary>
    /// Runs a function on the thread pool or on the main thread. Work for the main thread runs immediately if the caller is already
    /// there.
    /// </summary>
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

    /// <summary>Runs a function after a delay, which is measured in the host's time.</summary>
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
