namespace Taloran.Shared.Game.Core;

/// <summary>
/// Ring buffer with the recent history of a value: at most <see cref="MaxTicks"/> points, one for each tick at which
/// it changed. A mutable structure, so that a property and its newest value are one piece of memory: never copy it.
/// </summary>
public struct Curve<T>(IInterpolator<T>? interpolator = null)
{
    public const int MaxTicks = 100;

    private const int FirstCapacity = 4;

    // The newest point lies outside the ring: it is what almost every read wants, and a value that never changes needs no ring.
    private Point[]? _olderPoints;
    private int _end;

    public T? Latest { readonly get; private set; }

    /// <summary>The tick of the newest point, meaningful only when there is one.</summary>
    public int LatestTick { readonly get; private set; }

    /// <summary>The number of points.</summary>
    public int Size { readonly get; private set; }

    public readonly bool Empty => Size == 0;

    /// <summary>The tick of the oldest point, meaningful only when there is one.</summary>
    public readonly int OldestTick => Size > 1 ? GetOlderPoint(Size - 2).Tick : LatestTick;

    /// <summary>
    /// The value at a tick, interpolated towards the next tick when the value changes exactly there. Before the first
    /// point it is the first value, and the default when there are no points.
    /// </summary>
    public readonly T? Get(int tick, float time)
    {
        if (tick >= LatestTick || Size <= 1)
            return Latest;
        var next = new Point(LatestTick, Latest);
        for (var age = 0; age < Size - 1; age++)
        {
            ref readonly var point = ref GetOlderPoint(age);
            if (point.Tick <= tick)
                return interpolator != null && next.Tick == tick + 1 ? interpolator.Interpolate(point.Value!, next.Value!, time) : point.Value;
            next = point;
        }
        return next.Value;
    }

    /// <summary>Whether writing a value would change nothing.</summary>
    public readonly bool IsLatest(T? value) => Size > 0 && EqualityComparer<T>.Default.Equals(value, Latest);

    /// <summary>Adds a point; false when the value is the newest one already or its tick lies before the newest.</summary>
    public bool Set(int tick, T? value)
    {
        if (IsLatest(value) || (Size > 0 && tick < LatestTick))
            return false;
        if (Size == 0)
            Size = 1;
        else if (tick > LatestTick)
            AddOlderPoint(new Point(LatestTick, Latest));
        LatestTick = tick;
        Latest = value;
        return true;
    }

    /// <summary>Drops the history: makes a value the only point.</summary>
    public void Replace(int tick, T? value)
    {
        Size = 1;
        LatestTick = tick;
        Latest = value;
    }

    private void AddOlderPoint(Point point)
    {
        var olderCount = Size - 1;
        var points = _olderPoints ?? [];
        if (olderCount == points.Length && olderCount < MaxTicks - 1)
            points = _olderPoints = Grow(points);
        points[_end] = point;
        if (++_end == points.Length)
            _end = 0;
        if (Size < MaxTicks)
            Size++;
    }

    private Point[] Grow(Point[] full)
    {
        var grown = new Point[Math.Clamp(full.Length * 4, FirstCapacity, MaxTicks - 1)];
        // In a full ring the oldest point is the one that would be written next.
        full.AsSpan(_end).CopyTo(grown);
        full.AsSpan(0, _end).CopyTo(grown.AsSpan(full.Length - _end));
        _end = full.Length;
        return grown;
    }

    /// <summary>The point that was replaced as the newest the given number of changes ago.</summary>
    private readonly ref readonly Point GetOlderPoint(int age)
    {
        var index = _end - 1 - age;
        return ref _olderPoints![index < 0 ? index + _olderPoints.Length : index];
    }

    private readonly record struct Point(int Tick, T? Value);
}
