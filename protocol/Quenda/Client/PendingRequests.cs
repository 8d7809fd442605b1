namespace Quenda;

/// <summary>
/// The pending requests of a client. Each is removed exactly once: by a response, by its timeout or when the connection ends.
/// The code that removes a request must notify its sender.
/// </summary>
/// <param name="time">Measures the timeouts.</param>
/// <param name="expired">Called with the id of a request that has timed out.</param>
internal sealed class PendingRequests(TimeProvider time, Action<uint> expired)
{
    private readonly Lock _lock = new();
    private readonly SortedDictionary<uint, ITimer?> _timers = [];

    public void Add(uint id, int timeout)
    {
        lock (_lock)
            _timers.Add(
                id,
                timeout == IQuendaClient.WithoutTimeout
                    ? null
                    : time.CreateTimer(_ => Expire(id), null, TimeSpan.FromSeconds(timeout), Timeout.InfiniteTimeSpan));
    }

    /// <summary>Removes a request. Returns false if it was already removed.</summary>
    public bool TryRemove(uint id)
    {
        lock (_lock)
        {
            if (!_timers.Remove(id, out var timer))
                return false;
            timer?.Dispose();
            return true;
        }
    }

    /// <summary>Removes all remaining requests and returns their ids, oldest first.</summary>
    public List<uint> RemoveAll()
    {
        lock (_lock)
            return [.. _timers.Keys.ToArray().Where(TryRemove)];
    }

    private void Expire(uint id)
    {
        if (TryRemove(id))
            expired(id);
    }
}
