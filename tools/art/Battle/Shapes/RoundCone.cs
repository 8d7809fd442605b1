using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A cone with round ends: the convex hull of two balls. The lower ball is centred on the origin.</summary>
public sealed class RoundCone(Frame frame, float height, float bottom, float top)
    : Solid(frame, height / 2 + MathF.Max(bottom, top), new Vector3(0, height / 2, 0))
{
    private readonly float _sine = (bottom - top) / height;
    private readonly float _cosine = MathF.Sqrt(MathF.Max(0, 1 - (bottom - top) / height * ((bottom - top) / height)));

    protected override float LocalDistance(Vector3 p)
    {
        var x = Length(p.X, p.Z);
        var along = _cosine * p.Y - _sine * x;
        if (along < 0)
            return Length(x, p.Y) - bottom;
        return along > _cosine * height ? Length(x, p.Y - height) - top : _cosine * x + _sine * p.Y - bottom;
    }
}
