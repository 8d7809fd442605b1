using System.Numerics;
using Engine;

namespace Taloran.Shared.Game.Util;

/// <summary>
/// The battlefield. The x axis runs across it, the z axis from the Home team's end to the Visitor team's, and the ground is at y = 0.
/// </summary>
public static partial class Utils
{
    /// <summary>The battlefield on the ground plane. The second axis of this box is the world's z axis.</summary>
    public static readonly Box WorldBounds = new(new Vector2(-5, 0), new Vector2(5, 34.5f));

    private static readonly Vector2 Center = new(0.5f, 0.5f);

    /// <summary>Converts an offset from fractions of the battlefield's size to world units.</summary>
    public static Vector3 WorldFromNormalizedPosition(Vector2 normalized) => OnGround(WorldBounds.Size * normalized);

    /// <summary>Converts an offset from fractions of the battlefield's size to world units. Ignores the offset's height.</summary>
    public static Vector3 WorldFromNormalizedPosition(Vector3 normalized) => WorldFromNormalizedPosition(new Vector2(normalized.X, normalized.Z));

    /// <summary>Converts fractions of the battlefield's size, relative to the battlefield's centre, to a world position.</summary>
    public static Vector3 WorldFromNormalizedPositionFromCenter(Vector2 normalized) =>
        OnGround(WorldBounds.Min + WorldBounds.Size * (normalized + Center));

    /// <summary>Converts a world position to fractions of the battlefield's size, from (0, 0) to (1, 1).</summary>
    public static Vector2 NormalizeWorldPosition(Vector3 world) => (new Vector2(world.X, world.Z) - WorldBounds.Min) / WorldBounds.Size;

    /// <summary>Converts a world position to fractions of the battlefield's size, relative to the battlefield's centre.</summary>
    public static Vector2 NormalizeWorldPositionFromCenter(Vector3 world) => NormalizeWorldPosition(world) - Center;

    /// <summary>Rotates a position by 180° around the centre of the battlefield, to get the other team's view of it.</summary>
    public static Vector3 ReflectPositionOnCenter(Vector3 position) => position with { X = -position.X, Z = WorldBounds.Size.Y - position.Z };

    /// <summary>Returns true with the given probability, from 0 for never to 1 for always.</summary>
    public static bool FlipCoin(float chance) => HostRandom.Current.NextSingle() < chance;

    private static Vector3 OnGround(Vector2 point) => new(point.X, 0, point.Y);
}
