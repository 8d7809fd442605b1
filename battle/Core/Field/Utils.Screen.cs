using System.Numerics;
using Engine;

namespace Taloran.Shared.Game.Util;

public static partial class Utils
{
    private static Box SafeArea => EngineHost.Current!.Display.SafeArea;

    /// <summary>The pixels of a point given in shares of the screen's usable size.</summary>
    public static Vector3 ScreenFromNormalizedPosition(Vector2 normalized) => new(SafeArea.Size * normalized, 0);

    /// <summary>Moves something on the screen as little as it takes to be seen whole.</summary>
    public static Vector3 AdaptPositionToScreenBounds(Vector3 centre, Vector2 size, Vector2? padding = null) =>
        AdaptPositionToBounds(SafeArea, centre, size, padding ?? Vector2.One);

    /// <summary>Moves something that stands upright on the field as little as it takes to lie within its bounds.</summary>
    public static Vector3 AdaptPositionToWorldBounds(Vector3 centre, Vector2 size, Vector2? padding = null) =>
        AdaptPositionToBounds(WorldBounds, centre, size, padding ?? Vector2.One);

    /// <summary>Moves a box as little as it takes to lie inside another; when it is too large, its lower left corner does.</summary>
    /// <param name="bounds">The box to lie in.</param>
    /// <param name="centre">The middle of the box to move.</param>
    /// <param name="size">Its size.</param>
    /// <param name="padding">Factors by which it counts as larger.</param>
    public static Vector3 AdaptPositionToBounds(Box bounds, Vector3 centre, Vector2 size, Vector2 padding)
    {
        var half = size * padding / 2;
        var position = new Vector2(centre.X, centre.Y);
        position = Vector2.Max(Vector2.Min(position, bounds.Max - half), bounds.Min + half);
        return new Vector3(position, centre.Z);
    }
}
