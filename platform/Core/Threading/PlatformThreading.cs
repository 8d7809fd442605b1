using Engine;

namespace Orvalis.Platform.Threading;

internal sealed class PlatformThreading(EngineHost host) : IPlatformThreading
{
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

    public async Task<T> DispatchAfter<T>(int milliseconds, Func<T> function, ThreadType thread = ThreadType.Main, CancellationToken token = default)
    {
        // Only the host's own thread may begin a pause.
        await await Dispatch(() => host.Delay(milliseconds, token), ThreadType.Main, token);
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
