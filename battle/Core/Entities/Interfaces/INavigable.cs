using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Something that walks from waypoint to waypoint.</summary>
public interface IMovable : IEntity
{
    Vector3? PreviousWaypoint { get; set; }

    Vector3? NextWaypoint { get; set; }
}

/// <summary>Something that an agent walks for.</summary>
public interface INavigable : IPositionable
{
    /// <summary>The speed it has by nature.</summary>
    float OriginalSpeed { get; }

    float Speed { get; set; }

    /// <summary>The direction in which it walks, of length 1; zero while it stands.</summary>
    Vector3 Velocity { get; set; }
}

public static class NavigationExtensions
{
    public static bool Moving(this INavigable navigable, float threshold) => navigable.Velocity.Length() > threshold;
}
