using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>A coordinate system with its own origin, rotation and scale.</summary>
public readonly record struct Frame(Vector3 Origin, Quaternion Turn, float Scale = 1)
{
    public static Frame World { get; } = new(Vector3.Zero, Quaternion.Identity);

    /// <summary>A frame on the ground whose forward axis points in the given compass direction. See <see cref="Shapes.Turn.Towards"/>.</summary>
    public static Frame Facing(float compass, float scale = 1) => new(Vector3.Zero, Shapes.Turn.Towards(compass), scale);

    /// <summary>Returns a frame with the given position, rotation and scale relative to this frame.</summary>
    public Frame At(Vector3 place, Quaternion? turn = null, float scale = 1) =>
        new(Point(place), turn is { } t ? Quaternion.Normalize(Turn * t) : Turn, Scale * scale);

    public Vector3 Point(Vector3 local) => Origin + Vector3.Transform(local * Scale, Turn);

    public Vector3 Direction(Vector3 local) => Vector3.Transform(local, Turn);

    public Vector3 LocalPoint(Vector3 point) => LocalDirection(point - Origin) / Scale;

    public Vector3 LocalDirection(Vector3 direction) => Vector3.Transform(direction, Quaternion.Inverse(Turn));
}
