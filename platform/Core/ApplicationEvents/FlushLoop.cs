using Engine.Loop;

namespace Orvalis.Platform.ApplicationEvents;

/// <summary>
/// Flushes batched data on the thread pool at regular intervals while the game is in the foreground, and once more when it
/// enters the background or the loop is disposed of.
/// </summary>
internal sealed class FlushLoop : IDisposable
{
    private readonly PlatformApplicationEvents _events;
    private readonly TimeProvider _clock;
    private readonly Func<int> _getInterval;
    private readonly Action _flush;
    private CancellationTokenSource? _running;

    /// <param name="getInterval">Returns the next interval in milliseconds.</param>
    public FlushLoop(PlatformApplicationEvents events, TimeProvider clock, Func<int> getInterval, Action flush)
    {
        _events = events;
        _clock = clock;
        _getInterval = getInterval;
        _flush = flush;
        Resume();
        events.ApplicationEnteredBackground += Pause;
        events.ApplicationEnteredForeground += Resume;
    }

    public void Dispose()
    {
        _events.ApplicationEnteredBackground -= Pause;
        _events.ApplicationEnteredForeground -= Resume;
        Pause();
    }

    private void Resume()
    {
        var started = new CancellationTokenSource();
        if (Interlocked.CompareExchange(ref _running, started, null) == null)
            Task.Run(() => Run(started.Token)).Detach();
    }

    private void Pause()
    {
        Interlocked.Exchange(ref _running, null)?.Cancel();
        _flush();
    }

    private async Task Run(CancellationToken token)
    {
        while (true)
        {
            // An interval of 0 would keep one core fully busy.
            await Task.Delay(TimeSpan.FromMilliseconds(_getInterval() is var pause and not 0 ? pause : 1), _clock, token);
            _flush();
        }
    }
}
