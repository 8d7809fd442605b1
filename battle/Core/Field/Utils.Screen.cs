using System.Numerics;
using Engine;

namespace Taloran.Shared.Game.Util;

public static partial class Utils
{
    private static Box SafeArea => EngineHost.Current!.Display.SafeArea;

    /// <summary>Converts an offset from fractions of the safe area's size to pixels.</summary>
    public static Vector3 ScreenFromNormalizedPosition(Vector2 normalized) => new(SafeArea.Size * normalized, 0);

    /// <summary>Returns the nearest position at which an object is completely inside the screen's safe area.</summary>
    public static Vector3 AdaptPositionToScreenBounds(Vector3 centre, Vector2 size, Vector2? padding = null) =>
        AdaptPositionToBounds(SafeArea, centre, size, padding ?? Vector2.One);

    /// <summary>Like <see cref="AdaptPositionToScreenBounds"/>, but for <see cref="WorldBounds"/>. Adapts x and y, not z.</summary>
    public static Vector3 AdaptPositionToWorldBounds(Vector3 centre, Vector2 size, Vector2? padding = null) =>
        AdaptPositionToBounds(WorldBounds, centre, size, padding ?? Vector2.One);

    /// <summary>
    /// Returns the nearest position at which a box is inside another one. If the box is too wide, aligns the left edges. If it is too
    /// tall, aligns the lower edges.
    /// </summary>
    /// <param name="bounds">The outer box.</param>
    /// <param name="centre">The centre of the box to move.</param>
    /// <param name="size">The size of the box to move.</param>
    /// <param name="padding">Factors by which the size is multiplied, to leave a margin.</param>
    public static Vector3 AdaptPositionToBounds(Box bounds, Vector3 centre, Vector2 size, Vector2 padding)
    {
        var half = size * padding / 2;
        var position = new Vector2(centre.X, centre.Y);
        position = Vector2.Max(Vector2.Min(position, bounds.Max - half), bounds.Min + half);
        return new Vector3(position, centre.Z);
    }
}
