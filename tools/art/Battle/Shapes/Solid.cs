using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A simple shape that calculates distances in its own coordinate system.</summary>
public abstract class Solid : Shape
{
    private readonly Vector3 _origin, _x, _y, _z;
    private readonly float _scale;

    protected Solid(Frame frame, float boundingRadius, Vector3 middle = default)
        : base(frame.Point(middle), boundingRadius * frame.Scale)
    {
        (_origin, _scale) = (frame.Origin, frame.Scale);
        (_x, _y, _z) = (frame.Direction(Vector3.UnitX), frame.Direction(Vector3.UnitY), frame.Direction(Vector3.UnitZ));
    }

    public sealed override float Distance(Vector3 point)
    {
        var p = (point - _origin) / _scale;
        return _scale * LocalDistance(new Vector3(Vector3.Dot(p, _x), Vector3.Dot(p, _y), Vector3.Dot(p, _z)));
    }

    protected abstract float LocalDistance(Vector3 p);

    /// <summary>Combines the distances from a shape's sides into one, with rounded edges.</summary>
    protected static float CombineRounded(float x, float y, float z, float round) =>
        Vector3.Max(new Vector3(x, y, z), Vector3.Zero).Length() + MathF.Min(MathF.Max(x, MathF.Max(y, z)), 0) - round;

    protected static float CombineRounded(float x, float y, float round) =>
        Length(MathF.Max(x, 0), MathF.Max(y, 0)) + MathF.Min(MathF.Max(x, y), 0) - round;

    protected static float Length(float x, float y) => MathF.Sqrt(x * x + y * y);
}
