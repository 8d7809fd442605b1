namespace Engine.Services;

/// <summary>Sends the requests of a host and counts those that are waiting for their response.</summary>
public sealed class HostWebClient(IWebClient client) : IWebClient
{
    private int _pending;

    /// <summary>The number of requests that are waiting for their response.</summary>
    public int Pending => Volatile.Read(ref _pending);

    public bool IsReachable => client.IsReachable;

    public async Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        Interlocked.Increment(ref _pending);
        try
        {
            return await client.Send(request, token);
        }
        finally
        {
            Interlocked.Decrement(ref _pending);
        }
    }
}
