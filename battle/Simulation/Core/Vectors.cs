using System.Numerics;

namespace Taloran.Shared.Game.Simulation.Core;

internal static class Vectors
{
    private const float Negligible = 0.00001f;

    /// <summary>The direction of a vector with length 1, or zero for one too short to have a direction.</summary>
    public static Vector3 Unit(this Vector3 vector)
    {
        var length = vector.Length();
        return length > Negligible ? vector / length : Vector3.Zero;
    }
}
