using Engine.Services;

namespace Engine.Tests;

/// <summary>
/// Connects a game to real servers. The game's time stops during each request so that no response is late on a busy
/// computer.
/// </summary>
internal sealed class PausingWebClient(IWebClient web) : IWebClient
{
    private int _pending;

    /// <summary>Whether a request is waiting for its response.</summary>
    public bool IsBusy => Volatile.Read(ref _pending) > 0;

    public async Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        Interlocked.Increment(ref _pending);
        try
        {
            // Removes normal timeouts. Invalid and extremely long ones stay because tests check how the real client handles them.
            var response = web.Send(request.Timeout.TotalHours is > 0 and < 1 ? request with { Timeout = Timeout.InfiniteTimeSpan } : request, token);
            // Callers do not expect a response before this method has returned.
            await Task.Yield();
            return await response;
        }
        finally
        {
            Interlocked.Decrement(ref _pending);
        }
    }

    /// <summary>Runs frames of a game until the condition is true.</summary>
    public void AdvanceUntil(EngineHost host, Func<bool> condition, double frame = 0.1) => Poll.Until(condition, () => host.Advance(IsBusy ? 0 : frame));
}
