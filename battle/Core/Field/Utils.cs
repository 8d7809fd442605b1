using System.Numerics;
using Engine;

namespace Taloran.Shared.Game.Util;

/// <summary>The battlefield: x runs across it, z from the Home side's end to the Visitor's, and the ground lies at y = 0.</summary>
public static partial class Utils
{
    /// <summary>The field on the ground plane; its second axis is the world's z.</summary>
    public static readonly Box WorldBounds = new(new Vector2(-5, 0), new Vector2(5, 34.5f));

    private static readonly Vector2 Center = new(0.5f, 0.5f);

    /// <summary>Turns an offset given in shares of the field's size into world units.</summary>
    public static Vector3 WorldFromNormalizedPosition(Vector2 normalized) => OnGround(WorldBounds.Size * normalized);

    /// <summary>Turns an offset given in shares of the field's size into world units; its height is ignored.</summary>
    public static Vector3 WorldFromNormalizedPosition(Vector3 normalized) => WorldFromNormalizedPosition(new Vector2(normalized.X, normalized.Z));

    /// <summary>The world position of a point that is given in shares of the field's size from its middle.</summary>
    public static Vector3 WorldFromNormalizedPositionFromCenter(Vector2 normalized) =>
        OnGround(WorldBounds.Min + WorldBounds.Size * (normalized + Center));

    /// <summary>Where a point lies on the field, from (0, 0) to (1, 1).</summary>
    public static Vector2 NormalizeWorldPosition(Vector3 world) => (new Vector2(world.X, world.Z) - WorldBounds.Min) / WorldBounds.Size;

    /// <summary>Where a point lies on the field, in shares of its size from its middle.</summary>
    public static Vector2 NormalizeWorldPositionFromCenter(Vector3 world) => NormalizeWorldPosition(world) - Center;

    /// <summary>Point reflection: turns a position half a turn around the middle of the field, into the other side's view.</summary>
    public static Vector3 ReflectPositionOnCenter(Vector3 position) => position with { X = -position.X, Z = WorldBounds.Size.Y - position.Z };

    /// <summary>Decides by chance, from 0 for never to 1 for always.</summary>
    public static bool FlipCoin(float chance) => HostRandom.Current.NextSingle() < chance;

    private static Vector3 OnGround(Vector2 point) => new(point.X, 0, point.Y);
}
