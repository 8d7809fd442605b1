namespace Taloran.Shared.Game.Core;

/// <summary>
/// The recent history of a value: one point for each tick in which it changed, but at most <see cref="MaxTicks"/> points.
/// Never copy this struct, because both copies would write to the same buffer.
/// </summary>
public struct Curve<T>(IInterpolator<T>? interpolator = null)
{
    public const int MaxTicks = 100;

    private const int FirstCapacity = 4;

    // The newest point is stored separately. Almost every read only needs this point, and a value that never changes needs no buffer.
    private Point[]? _olderPoints;
    private int _end;

    public T? Latest { readonly get; private set; }

    /// <summary>The tick of the newest point. Only valid if there is one.</summary>
    public int LatestTick { readonly get; private set; }

    /// <summary>The number of points.</summary>
    public int Size { readonly get; private set; }

    public readonly bool Empty => Size == 0;

    /// <summary>The tick of the oldest point. Only valid if there is one.</summary>
    public readonly int OldestTick => Size > 1 ? GetOlderPoint(Size - 2).Tick : LatestTick;

    /// <summary>
    /// Returns the value at a tick. If the value changes in the next tick and there is an interpolator, the result is between the two
    /// values. Before the first point, returns the first value. If there are no points, returns the default value.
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

    /// <summary>Returns whether the newest point already has this value.</summary>
    public readonly bool IsLatest(T? value) => Size > 0 && EqualityComparer<T>.Default.Equals(value, Latest);

    /// <summary>Records a value. Returns false if the newest point has the same value or a later tick.</summary>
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

    /// <summary>Replaces the whole history with a single point.</summary>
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
        // In a full buffer, the oldest point is at the position that would be written next.
        full.AsSpan(_end).CopyTo(grown);
        full.AsSpan(0, _end).CopyTo(grown.AsSpan(full.Length - _end));
        _end = full.Length;
        return grown;
    }

    /// <summary>Returns one of the points before the newest one. Age 0 is the most recent of them.</summary>
    private readonly ref readonly Point GetOlderPoint(int age)
    {
        var index = _end - 1 - age;
        return ref _olderPoints![index < 0 ? index + _olderPoints.Length : index];
    }

    private readonly record struct Point(int Tick, T? Value);
}
