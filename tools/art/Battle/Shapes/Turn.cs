using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>Creates rotations from degrees or directions.</summary>
public static class Turn
{
    private const float Radians = MathF.PI / 180;

    public static Quaternion X(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitX, degrees * Radians);

    public static Quaternion Y(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * Radians);

    public static Quaternion Z(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitZ, degrees * Radians);

    /// <summary>Points the forward axis in a compass direction: 0 is right, 90 away from the viewer, and 270 towards the viewer.</summary>
    public static Quaternion Towards(float compass) => Y(90 - compass);

    /// <summary>Points the up axis in a direction.</summary>
    public static Quaternion Upright(Vector3 along)
    {
        var direction = Vector3.Normalize(along);
        return direction.Y < -.9999f
            ? new Quaternion(1, 0, 0, 0)
            : Quaternion.Normalize(new Quaternion(Vector3.Cross(Vector3.UnitY, direction), 1 + direction.Y));
    }

    /// <summary>Points the up axis in a direction, and the forward axis as close to another direction as possible.</summary>
    public static Quaternion Upright(Vector3 along, Vector3 forward)
    {
        var y = Vector3.Normalize(along);
        var x = Vector3.Cross(y, forward);
        if (x.LengthSquared() < 1e-5f)
            x = Vector3.Cross(y, new Vector3(1, 0, .3f));
        x = Vector3.Normalize(x);
        var z = Vector3.Cross(x, y);
        return Quaternion.CreateFromRotationMatrix(new Matrix4x4(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1));
    }
}
