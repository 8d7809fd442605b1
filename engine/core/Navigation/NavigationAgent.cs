using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Navigation;

/// <summary>Walks its object over the scene's field, once a tick; it never turns the object.</summary>
public sealed class NavigationAgent : Component
{
    /// <summary>Who was pushed aside by less than this stays where it is instead of stepping back and forth.</summary>
    private const float MinDistance = 0.06f;

    /// <summary>How much a walker gives way to those who push back, so that a crowd does not press its middle together.</summary>
    private const float PushbackFactor = 3;

    private const float Vicinity = 1;

    private Vector3 _destination;
    private Vector3 _walkedPosition;

    /// <summary>World units a second.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>The room it needs among others; with 0 it passes through everybody and over the field's edge.</summary>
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

    /// <summary>Holds the agent where it is until set back, whatever destinations it gets.</summary>
    public bool Paused { get; set; }

    /// <summary>Whether it has still some way to go.</summary>
    public bool HasPath { get; private set; }

    /// <summary>What it walked in the last tick, as a speed; being pushed does not count.</summary>
    public Vector3 Velocity { get; private set; }

    internal Vector3 NextPosition { get; set; }

    internal int Slot { get; set; } = -1;

    /// <summary>Sends the agent to a point of the field; repeating the same point costs nothing.</summary>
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

    /// <summary>Drops the way; the next destination moves the agent again.</summary>
    public void Stop()
    {
        HasPath = false;
        Velocity = Vector3.Zero;
    }

    /// <summary>Puts the agent somewhere at once and drops its way.</summary>
    public void Warp(Vector3 point)
    {
        Object.Position = point;
        Stop();
    }

    /// <summary>Shifts the agent at once, as far as the field reaches; it keeps its way.</summary>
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

    /// <summary>Where it wants to stand.</summary>
    internal Vector3 Goal => HasPath ? _destination : NextPosition;

    /// <summary>Whether it is on its way past a place and not to it.</summary>
    internal bool IsPassing(Vector3 position) => HasPath && Vector3.DistanceSquared(Flatten(position), Flatten(_destination)) > Vicinity * Vicinity;

    /// <summary>Takes this tick's step towards the destination.</summary>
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
