namespace Taloran.Backend.Visitors;

/// <summary>A token bucket: allows a burst at once, and from then on so much a second.</summary>
internal sealed class TokenBucket(double most, double perSecond, TimeProvider time)
{
    private readonly Lock _lock = new();
    private double _used;
    private long _last = time.GetTimestamp();

    /// <summary>Whether the bucket is full.</summary>
    public bool IsFull
    {
        get
        {
            lock (_lock)
                return Refill() <= 0;
        }
    }

    /// <summary>Takes a number of tokens, if there are as many; else none.</summary>
    public bool TryTake(int count = 1)
    {
        lock (_lock)
        {
            if (Refill() + count > most)
                return false;
            _used += count;
            return true;
        }
    }

    /// <summary>Takes tokens in any case, and answers how long to wait for them.</summary>
    public TimeSpan Take(int count = 1)
    {
        lock (_lock)
        {
            _used = Refill() + count;
            return _used <= most ? TimeSpan.Zero : TimeSpan.FromSeconds((_used - most) / perSecond);
        }
    }

    private double Refill()
    {
        var now = time.GetTimestamp();
        _used = Math.Max(0, _used - time.GetElapsedTime(_last, now).TotalSeconds * perSecond);
        _last = now;
        return _used;
    }
}
