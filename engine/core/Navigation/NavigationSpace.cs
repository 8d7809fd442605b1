using System.Numerics;
using Engine.Scenes;

namespace Engine.Navigation;

/// <summary>The flat field of a scene and the agents that walk on it.</summary>
public sealed class NavigationSpace
{
    /// <summary>The fraction of an overlap that each pass removes. If it were 1, neighbours would jump apart.</summary>
    private const float Softness = 0.5f;

    /// <summary>
    /// When two agents overlap, each normally moves half of the distance. An agent in the other's way moves this fraction more.
    /// </summary>
    private const float Courtesy = 0.4f;

    /// <summary>How far agents that meet head-on move sideways, as a multiple of how far they move apart.</summary>
    private const float Swerve = 2;

    /// <summary>The maximum number of times that neighbours are separated in a tick. With only one pass, the centre of a crowd would be compressed.</summary>
    private const int Passes = 2;

    /// <summary>
    /// The minimum distance by which a standing agent can be pushed. Shorter movements would be invisible, but all code that follows the
    /// position would have to react.
    /// </summary>
    private const float MinShift = 0.006f;

    private readonly List<NavigationAgent> _agents = [];
    private readonly List<Obstacle> _obstacles = [];
    private readonly List<NavigationAgent> _bodies = [];
    private FlowField? _flowField;
    private bool _bodiesChanged;

    internal NavigationSpace(Scene scene) => scene.Moving += Tick;

    /// <summary>The corner of the field with the smallest x and z.</summary>
    public Vector2 Min { get; private set; } = new(float.NegativeInfinity);

    /// <summary>The corner of the field with the largest x and z.</summary>
    public Vector2 Max { get; private set; } = new(float.PositiveInfinity);

    /// <summary>Sets the size of the field. Without a size, the field has no edges.</summary>
    public void SetField(Vector2 min, Vector2 max)
    {
        (Min, Max) = (min, max);
        _flowField = null;
    }

    /// <summary>Returns the nearest point on the field.</summary>
    public Vector3 Clamp(Vector3 point) => new(
        Math.Clamp(point.X, Min.X, Max.X),
        point.Y,
        Math.Clamp(point.Z, Min.Y, Max.Y));

    /// <summary>Returns the nearest point on the field, or null if it is farther away than the given distance.</summary>
    public Vector3? Sample(Vector3 point, float distance)
    {
        var nearest = Clamp(point);
        return Vector3.DistanceSquared(nearest, point) <= distance * distance ? nearest : null;
    }

    internal void Add(NavigationAgent agent)
    {
        _bodiesChanged = true;
        agent.Slot = _agents.Count;
        _agents.Add(agent);
    }

    internal bool Remove(NavigationAgent agent)
    {
        var slot = agent.Slot;
        if (slot < 0 || slot >= _agents.Count || _agents[slot] != agent)
            return false;
        _bodiesChanged = true;
        _agents[slot] = _agents[^1];
        _agents[slot].Slot = slot;
        _agents.RemoveAt(_agents.Count - 1);
        agent.Slot = -1;
        return true;
    }

    internal void MarkBodiesChanged() => _bodiesChanged = true;

    internal void Add(Obstacle obstacle)
    {
        _obstacles.Add(obstacle);
        _flowField = null;
    }

    internal bool Remove(Obstacle obstacle)
    {
        _flowField = null;
        return _obstacles.Remove(obstacle);
    }

    /// <summary>Returns the next point on the way to a destination: the destination itself, or a point on the way around obstacles.</summary>
    internal Vector3 FindNextPoint(Vector3 position, Vector3 destination)
    {
        if (_obstacles.Count == 0)
            return destination;
        _flowField ??= new FlowField(Min, Max, _obstacles);
        return _flowField.FindNextPoint(position, destination);
    }

    /// <summary>Moves all agents by one tick and separates those that overlap.</summary>
    private void Tick(float seconds)
    {
        if (_bodiesChanged)
            ListBodies();
        foreach (var agent in _agents)
            agent.Walk(this, seconds);
        var crowded = true;
        for (var pass = 0; pass < Passes && crowded; pass++)
            crowded = SeparateBodies();
        foreach (var agent in _agents)
        {
            var position = agent.Radius > 0 ? Clamp(agent.NextPosition) : agent.NextPosition;
            var shift = Vector3.DistanceSquared(position, agent.Object.Position);
            if (shift > (agent.Velocity == Vector3.Zero ? MinShift * MinShift : 0))
                agent.Object.Position = position;
        }
    }

    private void ListBodies()
    {
        _bodiesChanged = false;
        _bodies.Clear();
        foreach (var agent in _agents)
        {
            if (agent.Radius > 0)
                _bodies.Add(agent);
        }
    }

    /// <summary>Crowd separation by sweep and prune: pushes overlapping neighbours apart. Returns false if there were none.</summary>
    private bool SeparateBodies()
    {
        var widest = 0f;
        // Insertion sort by depth: fast, because the list is still nearly in order from the last tick.
        for (var i = 0; i < _bodies.Count; i++)
        {
            var body = _bodies[i];
            widest = Math.Max(widest, body.Radius);
            var at = i;
            for (; at > 0 && _bodies[at - 1].NextPosition.Z > body.NextPosition.Z; at--)
                _bodies[at] = _bodies[at - 1];
            _bodies[at] = body;
        }
        var pushed = false;
        for (var i = 0; i < _bodies.Count; i++)
        {
            var one = _bodies[i];
            for (var j = i + 1; j < _bodies.Count; j++)
            {
                var other = _bodies[j];
                if (other.NextPosition.Z - one.NextPosition.Z > one.Radius + widest)
                    break;
                pushed |= Separate(one, other, i);
            }
        }
        return pushed;
    }

    private static bool Separate(NavigationAgent one, NavigationAgent other, int order)
    {
        var minDistance = one.Radius + other.Radius;
        var (x, z) = (other.NextPosition.X - one.NextPosition.X, other.NextPosition.Z - one.NextPosition.Z);
        var squared = x * x + z * z;
        if (squared >= minDistance * minDistance)
            return false;
        var distance = MathF.Sqrt(squared);
        if (distance < 1e-4f)
        {
            // If both are in almost exactly the same position, any direction is fine, but it must be the same in every run.
            var (sine, cosine) = MathF.SinCos(order * 2.4f);
            (x, z, distance) = (cosine, sine, 1);
            squared = 0;
        }
        var overlap = minDistance - MathF.Sqrt(squared);
        var shift = overlap * Softness / distance;
        var push = new Vector3(x * shift, 0, z * shift);
        // Agents that meet head-on would block each other forever, so all of them swerve to the same side.
        var goalOffset = other.Goal - one.Goal;
        if (goalOffset.X * x + goalOffset.Z * z < 0)
            push += new Vector3(z * shift, 0, -x * shift) * Swerve;
        // Agents step aside for others that only want to pass. Otherwise, nobody could get through a closed row of standing agents.
        var fraction = 0.5f + (other.IsPassing(one.NextPosition) ? Courtesy : 0) - (one.IsPassing(other.NextPosition) ? Courtesy : 0);
        one.NextPosition -= push * fraction;
        other.NextPosition += push * (1 - fraction);
        return true;
    }
}

/// <summary>Adds navigation to <see cref="Scene"/>.</summary>
public static class NavigationSpaceExtensions
{
    extension(Scene scene)
    {
        public NavigationSpace Navigation => scene.Service(static scene => new NavigationSpace(scene));
    }
}
