using System.Numerics;

namespace Taloran.Client.Game.Animators;

/// <summary>One of the sixteen directions in which figures are shown: 0 looks right, 90 away from the viewer.</summary>
/// <param name="Index">The place in <see cref="All"/>.</param>
/// <param name="Value">The direction in whole degrees.</param>
/// <param name="FlippedIndex">The direction whose pictures are mirrored for this one; null when it has its own.</param>
public readonly record struct AnimationAngle(int Index, int Value, int? FlippedIndex = null)
{
    private const float Step = 360f / 16;

    // Hysteresis in degrees: a figure between two directions would tremble.
    private const float Hysteresis = 7;

    public static readonly AnimationAngle[] All =
    [
        new(0, 0), new(1, 22), new(2, 45), new(3, 67), new(4, 90), new(5, 112, 3), new(6, 135, 2), new(7, 157, 1),
        new(8, 180, 0), new(9, 202, 15), new(10, 225, 14), new(11, 247, 13), new(12, 270), new(13, 292), new(14, 315), new(15, 338),
    ];

    /// <summary>The direction as the names of pictures have it.</summary>
    public string Identifier => $"{Value:D3}";

    public bool Flippable => FlippedIndex != null;

    /// <summary>The direction whose pictures are shown.</summary>
    public AnimationAngle Drawn => FlippedIndex is { } drawn ? All[drawn] : this;

    /// <summary>The nearest to a direction on the ground; the former one while it is near enough or there is no direction.</summary>
    public static AnimationAngle Find(Vector3 direction, AnimationAngle current)
    {
        if (direction is { X: 0, Z: 0 })
            return current;
        var degrees = float.RadiansToDegrees(MathF.Atan2(direction.Z, direction.X));
        var turn = MathF.IEEERemainder(degrees - current.Index * Step, 360);
        return MathF.Abs(turn) < Step / 2 + Hysteresis ? current : All[(int)MathF.Round(degrees / Step + 16) % 16];
    }
}
