using System.Numerics;

namespace Taloran.Client.Game.Animators;

/// <summary>
/// One of the 16 directions that a figure can face. At 0 degrees, it faces right, and at 90 degrees, away from the viewer.
/// </summary>
/// <param name="Index">The index in <see cref="All"/>.</param>
/// <param name="Value">The direction in whole degrees.</param>
/// <param name="FlippedIndex">The index of the direction whose sprites are mirrored for this one, or null if this direction has its
/// own sprites.</param>
public readonly record struct AnimationAngle(int Index, int Value, int? FlippedIndex = null)
{
    private const float Step = 360f / 16;

    // A figure only changes its angle when it has turned this many degrees past the middle between two angles. Otherwise, it could
    // flicker.
    private const float Hysteresis = 7;

    public static readonly AnimationAngle[] All =
    [
        new(0, 0), new(1, 22), new(2, 45), new(3, 67), new(4, 90), new(5, 112, 3), new(6, 135, 2), new(7, 157, 1),
        new(8, 180, 0), new(9, 202, 15), new(10, 225, 14), new(11, 247, 13), new(12, 270), new(13, 292), new(14, 315), new(15, 338),
    ];

    /// <summary>The direction as used in clip names.</summary>
    public string Identifier => $"{Value:D3}";

    public bool Flippable => FlippedIndex != null;

    /// <summary>The direction whose sprites are shown.</summary>
    public AnimationAngle Drawn => FlippedIndex is { } drawn ? All[drawn] : this;

    /// <summary>
    /// Returns the direction closest to a vector on the ground. Keeps the current direction if it is close enough or the vector is
    /// zero.
    /// </summary>
    public static AnimationAngle Find(Vector3 direction, AnimationAngle current)
    {
        if (direction is { X: 0, Z: 0 })
            return current;
        var degrees = float.RadiansToDegrees(MathF.Atan2(direction.Z, direction.X));
        var turn = MathF.IEEERemainder(degrees - current.Index * Step, 360);
        return MathF.Abs(turn) < Step / 2 + Hysteresis ? current : All[(int)MathF.Round(degrees / Step + 16) % 16];
    }
}
