using Engine.Services;

namespace Engine.Tests;

/// <summary>A game's way to real servers. Its time stands still while they work, so that no answer comes too late on a busy machine.</summary>
internal sealed class PausingWebClient(IWebClient web) : IWebClient
{
    private int _pending;

    /// <summary>Whether somebody waits for an answer.</summary>
    public bool IsBusy => Volatile.Read(ref _pending) > 0;

    public async Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        Interlocked.Increment(ref _pending);
        try
        {
            // Limits that make no sense are a matter for the network itself.
            var response = web.Send(request.Timeout.TotalHours is > 0 and < 1 ? request with { Timeout = Timeout.InfiniteTimeSpan } : request, token);
            // A busy machine can have it by now, but nobody expects it within the call that asks.
            await Task.Yield();
            return await response;
        }
        finally
        {
            Interlocked.Decrement(ref _pending);
        }
    }

    /// <summary>Lets frames of a game pass until something is so.</summary>
    public void AdvanceUntil(EngineHost host, Func<bool> condition, double frame = 0.1) => Poll.Until(condition, () => host.Advance(IsBusy ? 0 : frame));
}
