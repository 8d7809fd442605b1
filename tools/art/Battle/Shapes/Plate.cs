using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>An upright plate with the given outline.</summary>
/// <param name="bulge">How strongly the plate curves forwards in its middle.</param>
public sealed class Plate(Frame frame, Vector2[] outline, float half, float round, float bulge)
    : Solid(frame, GetBoundingRadius(outline, half, bulge))
{
    protected override float LocalDistance(Vector3 p)
    {
        var z = p.Z + bulge * (p.X * p.X + p.Y * p.Y * .5f);
        // The calculated distance to a curved plate can be too long, so it is reduced.
        return CombineRounded(OutlineDistance(new Vector2(p.X, p.Y)) + round, MathF.Abs(z) - half + round, round) * (bulge == 0 ? 1 : .85f);
    }

    private static float GetBoundingRadius(Vector2[] outline, float half, float bulge)
    {
        var widest = outline.Max(p => p.Length());
        return MathF.Sqrt(widest * widest + half * half) + MathF.Abs(bulge) * widest * widest;
    }

    private float OutlineDistance(Vector2 p)
    {
        var nearest = float.MaxValue;
        var sign = 1;
        for (int i = 0, j = outline.Length - 1; i < outline.Length; j = i, i++)
        {
            var edge = outline[j] - outline[i];
            var to = p - outline[i];
            nearest = MathF.Min(nearest, (to - edge * Math.Clamp(Vector2.Dot(to, edge) / Vector2.Dot(edge, edge), 0, 1)).LengthSquared());
            var (above, below, left) = (p.Y >= outline[i].Y, p.Y < outline[j].Y, edge.X * to.Y > edge.Y * to.X);
            if (above == below && below == left)
                sign = -sign;
        }

        return sign * MathF.Sqrt(nearest);
    }
}
