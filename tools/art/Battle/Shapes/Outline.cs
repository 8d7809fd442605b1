using System.Numerics;

namespace Taloran.Art.Battle.Shapes;

/// <summary>Creates outlines for plates.</summary>
public static class Outline
{
    /// <param name="numbers">The x and y of each point, alternating.</param>
    public static Vector2[] Of(params ReadOnlySpan<float> numbers)
    {
        var points = new Vector2[numbers.Length / 2];
        for (var i = 0; i < points.Length; i++)
            points[i] = new Vector2(numbers[2 * i], numbers[2 * i + 1]);
        return points;
    }

    public static Vector2[] Scaled(this Vector2[] outline, float scale) => [.. outline.Select(p => p * scale)];

    /// <summary>A star with one point at the top.</summary>
    public static Vector2[] Star(int points, float outer, float inner) =>
        [.. Enumerable.Range(0, points * 2).Select(i => Round(MathF.PI / 2 + i * MathF.PI / points) * (i % 2 == 0 ? outer : inner))];

    private static Vector2 Round(float angle) => new(MathF.Cos(angle), MathF.Sin(angle));
}
