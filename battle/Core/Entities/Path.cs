using System.Collections;
using System.Numerics;

namespace Taloran.Shared.Game.Util;

/// <summary>The remaining waypoints of one group, which takes off each on arrival.</summary>
public sealed class Path(params IEnumerable<Waypoint> waypoints) : IReadOnlyCollection<Waypoint>
{
    private readonly Waypoint[] _waypoints = [.. waypoints];
    private int _passed;

    /// <summary>The waypoint reached before this way began, if any.</summary>
    public Waypoint Origin { get; init; }

    public int Count => _waypoints.Length - _passed;

    public bool Empty => Count == 0;

    /// <summary>Where the way ends.</summary>
    public Waypoint Target => _waypoints.Length == 0 ? default : _waypoints[^1];

    /// <summary>The waypoint reached last.</summary>
    public Waypoint Latest => _passed == 0 ? Origin : _waypoints[_passed - 1];

    /// <summary>The waypoint to walk to now; the path must not be empty.</summary>
    public Waypoint Next => _waypoints[_passed];

    /// <summary>The waypoints still to be reached.</summary>
    public ReadOnlySpan<Waypoint> Ahead => _waypoints.AsSpan(_passed);

    /// <summary>Takes the next waypoint off the path; on an empty path it returns the latest again.</summary>
    public Waypoint Pop()
    {
        if (!Empty)
            _passed++;
        return Latest;
    }

    /// <summary>The length of the way from a point over all waypoints ahead.</summary>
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
