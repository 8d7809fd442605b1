using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>Boolean difference: a shape with other shapes removed from it.</summary>
public sealed class Difference(Shape whole, Shape[] removed) : Shape(whole.Center, whole.BoundingRadius)
{
    public override float Distance(Vector3 point)
    {
        var distance = whole.Distance(point);
        foreach (var shape in removed)
            distance = MathF.Max(distance, -shape.Distance(point));
        return distance;
    }
}
