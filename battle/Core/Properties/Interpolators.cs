using System.Numerics;

namespace Taloran.Shared.Game.Core;

/// <summary>Interpolates between two consecutive points of a curve. If there is no interpolator, the value changes abruptly.</summary>
public interface IInterpolator<T>
{
    /// <param name="a">The value at the older point.</param>
    /// <param name="b">The value at the newer point.</param>
    /// <param name="t">The position between the points, from 0 for the older to 1 for the newer one.</param>
    T Interpolate(T a, T b, float t);
}

public sealed class FloatInterpolator : IInterpolator<float>
{
    public static readonly FloatInterpolator Instance = new();

    private FloatInterpolator()
    {
    }

    public float Interpolate(float a, float b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);
}

public sealed class Vector3Interpolator : IInterpolator<Vector3>
{
    public static readonly Vector3Interpolator Instance = new();

    private Vector3Interpolator()
    {
    }

    public Vector3 Interpolate(Vector3 a, Vector3 b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);
}
