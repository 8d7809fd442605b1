using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A box with rounded edges. Its top can be narrower or wider than its bottom.</summary>
/// <param name="top">Width and depth of the top, as fractions of the bottom's.</param>
public sealed class Box(Frame frame, Vector3 half, float round, Vector2 top)
    : Solid(frame, (half * new Vector3(MathF.Max(1, top.X), 1, MathF.Max(1, top.Y))).Length())
{
    private readonly Vector2 _slope = Vector2.One / new Vector2(
        MathF.Sqrt(1 + MathF.Pow(half.X * (1 - top.X) / (2 * half.Y), 2)),
        MathF.Sqrt(1 + MathF.Pow(half.Z * (1 - top.Y) / (2 * half.Y), 2)));

    protected override float LocalDistance(Vector3 p)
    {
        var up = Math.Clamp((p.Y + half.Y) / (2 * half.Y), 0, 1);
        return CombineRounded(
            (MathF.Abs(p.X) - half.X * (1 + (top.X - 1) * up)) * _slope.X + round,
            MathF.Abs(p.Y) - half.Y + round,
            (MathF.Abs(p.Z) - half.Z * (1 + (top.Y - 1) * up)) * _slope.Y + round,
            round);
    }
}
