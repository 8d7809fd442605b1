using NQuenda.Protos;

namespace Quenda;

/// <summary>Knows which requests of a connection wait for their answers. Whoever takes one out tells its sender, and nobody else does.</summary>
/// <param name="time">Says when an answer is overdue.</param>
/// <param name="expired">Hears whose time is over.</param>
internal sealed class OpenRequests(TimeProvider time, Action<uint> expired)
{
    // Who still wants the same after this long means it anew.
    private static readonly TimeSpan Memory = TimeSpan.FromSeconds(10);

    private readonly Lock _lock = new();
    private readonly SortedDictionary<uint, Entry> _open = [];
    private readonly List<(Msg Asked, long When)> _overdue = [];

    /// <summary>Notes a request. One that repeats what just went without an answer names that first try, so that nothing is done twice.</summary>
    public void Add(Msg asked, int timeout)
    {
        var id = (uint)asked.Id;
        var entry = new Entry(asked);
        lock (_lock)
        {
            _overdue.RemoveAll(past => time.GetElapsedTime(past.When) > Memory);
            var first = _overdue.FindIndex(past => past.Asked.Route == asked.Route && past.Asked.Data == asked.Data);
            if (first >= 0)
            {
                asked.Reply = _overdue[first].Asked.Id.ToString();
                _overdue.RemoveAt(first);
            }
            if (timeout != IQuendaClient.WithoutTimeout)
                entry.Timer = time.CreateTimer(_ => Expire(id), null, TimeSpan.FromSeconds(timeout), Timeout.InfiniteTimeSpan);
            _open.Add(id, entry);
        }
    }

    /// <summary>Takes a request out; false when somebody else did.</summary>
    public bool Take(uint id)
    {
        lock (_lock)
        {
            if (!_open.Remove(id, out var entry))
                return false;
            entry.Timer?.Dispose();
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
        lock (_lock)
        {
            if (!_open.TryGetValue(id, out var entry) || !Take(id))
                return;
            _overdue.Add((entry.Asked, time.GetTimestamp()));
        }
        expired(id);
    }

    private sealed class Entry(Msg asked)
    {
        public Msg Asked { get; } = asked;

        public ITimer? Timer { get; set; }
    }
}
