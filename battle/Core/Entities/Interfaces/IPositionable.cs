using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IPositionable : IEntity
{
    Vector3 Position { get; set; }
}

public static class PositionableExtensions
{
    /// <summary>The centroid of the points; the world's origin when there are none.</summary>
    public static Vector3 Centroid(this IEnumerable<Vector3> points)
    {
        var sum = Vector3.Zero;
        var count = 0;
        foreach (var point in points)
        {
            sum += point;
            count++;
        }
        return count == 0 ? sum : sum / count;
    }

    /// <summary>The centroid of several positions; the world's origin when there are none.</summary>
    public static Vector3 Centroid<T>(this IEnumerable<T> items) where T : IPositionable => items.Select(static item => item.Position).Centroid();
}
