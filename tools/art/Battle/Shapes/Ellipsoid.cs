using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

public sealed class Ellipsoid(Frame frame, Vector3 radii) : Solid(frame, MathF.Max(radii.X, MathF.Max(radii.Y, radii.Z)))
{
    protected override float LocalDistance(Vector3 p)
    {
        var near = p / radii;
        var (k, slope) = (near.Length(), (near / radii).Length());
        return slope < 1e-6f ? -MathF.Min(radii.X, MathF.Min(radii.Y, radii.Z)) : k * (k - 1) / slope;
    }
}
