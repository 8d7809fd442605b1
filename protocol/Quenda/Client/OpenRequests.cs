namespace Quenda;

/// <summary>The pending requests of a connection. Each is taken out exactly once, by an answer, a time-out or the end, and whoever takes it tells its sender.</summary>
/// <param name="time">Says when an answer is overdue.</param>
/// <param name="expired">Hears whose time is over.</param>
internal sealed class OpenRequests(TimeProvider time, Action<uint> expired)
{
    private readonly Lock _lock = new();
    private readonly SortedDictionary<uint, ITimer?> _open = [];

    public void Add(uint id, int timeout)
    {
        lock (_lock)
            _open.Add(id, timeout == IQuendaClient.WithoutTimeout ? null : time.CreateTimer(_ => Expire(id), null, TimeSpan.FromSeconds(timeout), Timeout.InfiniteTimeSpan));
    }

    /// <summary>Takes a request out; false when somebody else did.</summary>
    public bool Take(uint id)
    {
        lock (_lock)
        {
            if (!_open.Remove(id, out var timer))
                return false;
            timer?.Dispose();
            return true;
        }
    }

    /// <summary>Takes out all that are left, the oldest first.</summary>
    public List<uint> TakeAll()
    {
        lock (_lock)
            return [.. _open.Keys.ToArray().Where(Take)];
    }

    private void Expire(uint id)
    {
        if (Take(id))
            expired(id);
    }
}
