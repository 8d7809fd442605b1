using System.Numerics;

namespace Taloran.Client.Game.View;

/// <summary>The projection of the battlefield by its camera, which looks down by 35 degrees.</summary>
public static class FieldProjection
{
    /// <summary>How much of a depth is seen upwards.</summary>
    public const float Depth = 0.5736f;

    /// <summary>How much of a height is seen upwards.</summary>
    public const float Height = 0.8192f;

    /// <summary>Where on the screen a way leads, in world units to the right and upwards.</summary>
    public static Vector2 Project(Vector3 direction) => new(direction.X, direction.Z * Depth + direction.Y * Height);

    /// <summary>A place given by its distances to the right and in depth.</summary>
    public static Vector3 OnGround(this Vector2 position) => new(position.X, 0, position.Y);

    /// <summary>The angle by which a picture that points up must be turned to point along a way.</summary>
    public static float GetAngle(Vector3 direction)
    {
        var projected = Project(direction);
        return MathF.Atan2(-projected.X, projected.Y);
    }

    public static Quaternion CreateRotation(float angle) => Quaternion.CreateFromAxisAngle(Vector3.UnitZ, angle);
}
