using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>An upright cylinder or truncated cone with rounded edges, centred on the origin.</summary>
public sealed class Drum(Frame frame, float bottom, float top, float halfHeight, float round)
    : Solid(frame, MathF.Sqrt(MathF.Pow(MathF.Max(bottom, top), 2) + halfHeight * halfHeight))
{
    private readonly float _slope = 1 / MathF.Sqrt(1 + MathF.Pow((bottom - top) / (2 * halfHeight), 2));

    protected override float LocalDistance(Vector3 p)
    {
        var radius = bottom + (top - bottom) * Math.Clamp((p.Y + halfHeight) / (2 * halfHeight), 0, 1);
        return CombineRounded((Length(p.X, p.Z) - radius) * _slope + round, MathF.Abs(p.Y) - halfHeight + round, round);
    }
}
