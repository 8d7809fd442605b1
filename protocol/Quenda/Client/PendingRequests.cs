namespace Quenda;

/// <summary>The pending requests of a connection. Each is taken out exactly once, by an answer, a time-out or the end, and whoever takes it tells its sender.</summary>
/// <param name="time">Says when an answer is overdue.</param>
/// <param name="expired">Hears whose time is over.</param>
internal sealed class PendingRequests(TimeProvider time, Action<uint> expired)
{
    private readonly Lock _lock = new();
    private readonly SortedDictionary<uint, ITimer?> _timers = [];

    public void Add(uint id, int timeout)
    {
        lock (_lock)
            _timers.Add(id, timeout == IQuendaClient.WithoutTimeout ? null : time.CreateTimer(_ => Expire(id), null, TimeSpan.FromSeconds(timeout), Timeout.InfiniteTimeSpan));
    }

    /// <summary>Takes a request out; false when somebody else did.</summary>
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

    /// <summary>Takes out all that are left, the oldest first.</summary>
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
