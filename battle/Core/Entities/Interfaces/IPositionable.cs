using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IPositionable : IEntity
{
    Vector3 Position { get; set; }
}

public static class PositionableExtensions
{
    /// <summary>Returns the centroid of the points, or the world's origin if there are none.</summary>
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

    /// <summary>Returns the centroid of the items' positions, or the world's origin if there are no items.</summary>
    public static Vector3 Centroid<T>(this IEnumerable<T> items) where T : IPositionable => items.Select(static item => item.Position).Centroid();
}
