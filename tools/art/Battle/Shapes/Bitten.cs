using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>Boolean difference: a shape with others taken out of it.</summary>
public sealed class Bitten(Shape whole, Shape[] bites) : Shape(whole.Center, whole.Reach)
{
    public override float Distance(Vector3 point)
    {
        var distance = whole.Distance(point);
        foreach (var bite in bites)
            distance = MathF.Max(distance, -bite.Distance(point));
        return distance;
    }
}
