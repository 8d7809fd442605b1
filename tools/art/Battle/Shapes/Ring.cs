using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

public sealed class Ring(Frame frame, float radius, float thickness) : Solid(frame, radius + thickness)
{
    protected override float LocalDistance(Vector3 p) => Length(Length(p.X, p.Z) - radius, p.Y) - thickness;
}
