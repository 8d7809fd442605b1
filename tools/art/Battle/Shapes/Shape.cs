using System.Numerics;
using Taloran.Art.Battle.Rendering;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A solid shape, defined by a signed distance function.</summary>
/// <param name="center">Centre of a sphere that contains the whole shape.</param>
/// <param name="boundingRadius">Radius of that sphere.</param>
public abstract class Shape(Vector3 center, float boundingRadius)
{
    public Vector3 Center { get; } = center;

    public float BoundingRadius { get; } = boundingRadius;

    public required Material Material { get; init; }

    /// <summary>There are no lines between the shapes of a part.</summary>
    public required Part Part { get; init; }

    /// <summary>The distance from the surface, which is negative inside the shape.</summary>
    public abstract float Distance(Vector3 point);
}
