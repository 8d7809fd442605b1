using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>The cloth of a flag. It is attached at its left edge and waves most at its right edge.</summary>
public sealed class Cloth(Frame frame, Vector3 half, float wave, float waves, float phase) : Solid(frame, half.Length() + wave)
{
    private readonly float _round = MathF.Min(half.Z, .02f);

    protected override float LocalDistance(Vector3 p)
    {
        var loose = wave * Math.Clamp((p.X + half.X) / (2 * half.X), 0, 1.2f);
        p.Z += loose * MathF.Sin(waves * p.X + phase);
        p.Y += loose * .25f * MathF.Sin(waves * p.X + phase + 1);
        var edge = Vector3.Abs(p) - half + new Vector3(_round);
        return CombineRounded(edge.X, edge.Y, edge.Z, _round) * .8f;
    }
}
