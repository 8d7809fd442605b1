using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>Smooth union of several shapes.</summary>
public sealed class Blend(Shape[] members, float softness)
    : Shape(Middle(members), members.Max(m => Vector3.Distance(m.Center, Middle(members)) + m.BoundingRadius) + softness * .3f)
{
    public override float Distance(Vector3 point)
    {
        var distance = float.MaxValue;
        foreach (var member in members)
        {
            if (Vector3.Distance(point, member.Center) - member.BoundingRadius > distance + softness)
                continue;
            var next = member.Distance(point);
            var overlap = MathF.Max(softness - MathF.Abs(distance - next), 0);
            distance = MathF.Min(distance, next) - overlap * overlap / (4 * softness);
        }

        return distance;
    }

    private static Vector3 Middle(Shape[] members) => members.Aggregate(Vector3.Zero, (sum, m) => sum + m.Center) / members.Length;
}
