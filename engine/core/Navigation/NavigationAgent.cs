using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Navigation;

/// <summary>Moves its object across the scene's field, once per tick. It never rotates the object.</summary>
public sealed class NavigationAgent : Component
{
    /// <summary>
    /// A standing agent only walks to a new destination if it is farther away than this. Otherwise, agents that are pushed aside would
    /// keep stepping back and forth.
    /// </summary>
    private const float MinDistance = 0.06f;

    /// <summary>How much an agent slows down when others push it back. Without this, the centre of a crowd would be compressed.</summary>
    private const float PushbackFactor = 3;

    private const float Vicinity = 1;

    private Vector3 _destination;
    private Vector3 _walkedPosition;

    /// <summary>The speed in world units per second.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>The radius of the space that the agent needs. With 0, it passes through other agents and can leave the field.</summary>
    [AuthoredRange(0, 1000)]
    public float Radius
    {
        get;
        set
        {
            field = value;
            if (Slot >= 0)
                Scene.Navigation.MarkBodiesChanged();
        }
    }

    /// <summary>Whether walking is paused. The agent keeps its destination and can get a new one.</summary>
    public bool Paused { get; set; }

    /// <summary>Whether the agent is on its way to a destination.</summary>
    public bool HasPath { get; private set; }

    /// <summary>The velocity at which the agent walked in the last tick. Being pushed does not count.</summary>
    public Vector3 Velocity { get; private set; }

    internal Vector3 NextPosition { get; set; }

    internal int Slot { get; set; } = -1;

    /// <summary>Sends the agent to a point on the field. Has no effect if the agent is already on its way there.</summary>
    public void SetDestination(Vector3 point)
    {
        if (Radius > 0)
            point = Scene.Navigation.Clamp(point);
        if (HasPath && point == _destination)
            return;
        _destination = point;
        var offset = Flatten(point - Object.Position);
        HasPath = HasPath || offset.LengthSquared() > MinDistance * MinDistance;
    }

    /// <summary>Cancels the current destination. The agent moves again when it gets the next one.</summary>
    public void Stop()
    {
        HasPath = false;
        Velocity = Vector3.Zero;
    }

    /// <summary>Moves the agent to a point immediately and cancels its destination.</summary>
    public void Warp(Vector3 point)
    {
        Object.Position = point;
        Stop();
    }

    /// <summary>Shifts the agent immediately, but not beyond the edge of the field. It keeps its destination.</summary>
    public void Move(Vector3 offset) => Object.Position = Scene.Navigation.Clamp(Object.Position + offset);

    protected internal override void OnEnabled() => Scene.Navigation.Add(this);

    protected internal override void OnDisabled()
    {
        Scene.Navigation.Remove(this);
        Velocity = Vector3.Zero;
    }

    protected internal override void OnSceneChanged(Scene previous)
    {
        if (!previous.Navigation.Remove(this))
            return;
        Scene.Navigation.Add(this);
    }

    /// <summary>The position where the agent wants to be.</summary>
    internal Vector3 Goal => HasPath ? _destination : NextPosition;

    /// <summary>Whether the agent is walking past a position instead of to it.</summary>
    internal bool IsPassing(Vector3 position) => HasPath && Vector3.DistanceSquared(Flatten(position), Flatten(_destination)) > Vicinity * Vicinity;

    /// <summary>Calculates the next position on the way to the destination.</summary>
    internal void Walk(NavigationSpace field, float seconds)
    {
        var position = Object.Position;
        var pushed = NextPosition - _walkedPosition;
        NextPosition = _walkedPosition = position;
        if (!HasPath || Paused)
        {
            Velocity = Vector3.Zero;
            return;
        }
        var goal = field.FindNextPoint(position, _destination);
        var offset = Flatten(goal - position);
        var length = offset.Length();
        var step = Speed * seconds;
        if (length > step)
        {
            var pushback = Math.Max(0, -Vector3.Dot(pushed, offset) / length);
            offset *= Math.Max(0, step - pushback * PushbackFactor) / length;
        }
        else if (goal == _destination)
            HasPath = false;
        Velocity = offset / seconds;
        NextPosition = _walkedPosition = position + offset;
    }

    private static Vector3 Flatten(Vector3 offset) => offset with { Y = 0 };
}
