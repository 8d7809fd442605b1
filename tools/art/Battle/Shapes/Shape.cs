using System.Numerics;
using Taloran.Art.Battle.Rendering;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A signed distance function: something solid, known by how far any point lies from its surface.</summary>
/// <param name="center">Middle of a ball that holds the whole shape.</param>
/// <param name="boundingRadius">Radius of that ball.</param>
public abstract class Shape(Vector3 center, float boundingRadius)
{
    public Vector3 Center { get; } = center;

    public float BoundingRadius { get; } = boundingRadius;

    public required Material Material { get; init; }

    /// <summary>Shapes of one part have no line between them.</summary>
    public required Part Part { get; init; }

    /// <summary>Distance from the surface, negative inside.</summary>
    public abstract float Distance(Vector3 point);
}
