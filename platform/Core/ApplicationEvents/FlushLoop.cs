using Engine.Loop;

namespace Orvalis.Platform.ApplicationEvents;

/// <summary>
/// Periodic flush: sends what has been batched on the thread pool while the game is visible, and once more when it
/// goes into the background.
/// </summary>
internal sealed class FlushLoop : IDisposable
{
    private readonly PlatformApplicationEvents _events;
    private readonly TimeProvider _clock;
    private readonly Func<int> _getInterval;
    private readonly Action _flush;
    private CancellationTokenSource? _running;

    /// <param name="getInterval">The pause before the next time; asked before each one.</param>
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
            // Without any pause the loop would keep a whole core busy.
            await Task.Delay(TimeSpan.FromMilliseconds(_getInterval() is var pause and not 0 ? pause : 1), _clock, token);
            _flush();
        }
    }
}
