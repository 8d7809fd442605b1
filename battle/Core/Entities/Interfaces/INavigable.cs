using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that moves from waypoint to waypoint.</summary>
public interface IMovable : IEntity
{
    Vector3? PreviousWaypoint { get; set; }

    Vector3? NextWaypoint { get; set; }
}

/// <summary>An entity that is moved by a navigation agent.</summary>
public interface INavigable : IPositionable
{
    /// <summary>The speed in the entity's attributes.</summary>
    float OriginalSpeed { get; }

    float Speed { get; set; }

    /// <summary>The direction of movement, with a length of 1. Zero while the entity stands still.</summary>
    Vector3 Velocity { get; set; }
}

public static class NavigationExtensions
{
    public static bool Moving(this INavigable navigable, float threshold) => navigable.Velocity.Length() > threshold;
}
