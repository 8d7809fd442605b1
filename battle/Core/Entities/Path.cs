using System.Collections;
using System.Numerics;

namespace Taloran.Shared.Game.Util;

/// <summary>The remaining waypoints of a group. The group removes each waypoint on arrival, except the last.</summary>
public sealed class Path(params IEnumerable<Waypoint> waypoints) : IReadOnlyCollection<Waypoint>
{
    private readonly Waypoint[] _waypoints = [.. waypoints];
    private int _passed;

    /// <summary>The <see cref="Latest"/> waypoint of the troops' previous path, if any.</summary>
    public Waypoint Origin { get; init; }

    public int Count => _waypoints.Length - _passed;

    public bool Empty => Count == 0;

    /// <summary>The last waypoint of the path.</summary>
    public Waypoint Target => _waypoints.Length == 0 ? default : _waypoints[^1];

    /// <summary>The waypoint that the group removed most recently, or <see cref="Origin"/> if there is none.</summary>
    public Waypoint Latest => _passed == 0 ? Origin : _waypoints[_passed - 1];

    /// <summary>The waypoint to move to next. The path must not be empty.</summary>
    public Waypoint Next => _waypoints[_passed];

    /// <summary>The waypoints that have not been removed yet.</summary>
    public ReadOnlySpan<Waypoint> Ahead => _waypoints.AsSpan(_passed);

    /// <summary>Removes the next waypoint from the path and returns it. If the path is empty, returns <see cref="Latest"/>.</summary>
    public Waypoint Pop()
    {
        if (!Empty)
            _passed++;
        return Latest;
    }

    /// <summary>Returns the distance from a position to the end of the path, along the remaining waypoints.</summary>
    public float CalculateDistance(Vector3 origin)
    {
        var distance = 0f;
        foreach (var waypoint in Ahead)
        {
            distance += Vector3.Distance(origin, waypoint.Position);
            origin = waypoint.Position;
        }
        return distance;
    }

    public IEnumerator<Waypoint> GetEnumerator() => _waypoints.Skip(_passed).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
