using System.Numerics;
using Taloran.Art.Battle.Rendering;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A solid shape, defined by a signed distance function.</summary>
/// <param name="center">Centre of the bounding sphere.</param>
/// <param name="boundingRadius">Radius of the bounding sphere, which must contain the whole shape.</param>
public abstract class Shape(Vector3 center, float boundingRadius)
{
    public Vector3 Center { get; } = center;

    public float BoundingRadius { get; } = boundingRadius;

    public required Material Material { get; init; }

    /// <summary>The part that the shape belongs to. Lines are mainly drawn between different parts.</summary>
    public required Part Part { get; init; }

    /// <summary>The distance from the surface, which is negative inside the shape.</summary>
    public abstract float Distance(Vector3 point);
}
