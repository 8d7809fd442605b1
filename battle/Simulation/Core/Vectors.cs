using System.Numerics;

namespace Taloran.Shared.Game.Simulation.Core;

internal static class Vectors
{
    private const float Negligible = 0.00001f;

    /// <summary>Returns the vector scaled to length 1, or zero if it is too short to have a direction.</summary>
    public static Vector3 Unit(this Vector3 vector)
    {
        var length = vector.Length();
        return length > Negligible ? vector / length : Vector3.Zero;
    }
}
