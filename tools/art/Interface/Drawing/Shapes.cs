namespace Taloran.Art.Interface.Drawing;

/// <summary>Creates outlines as SVG paths, the format of all shapes in the interface.</summary>
public static class Shapes
{
    public static string Round(float x, float y, float width, float height, float radius) =>
        Round(x, y, width, height, radius, radius);

    /// <summary>A rectangle with different radii for its upper and lower corners.</summary>
    public static string Round(float x, float y, float width, float height, float upper, float lower) =>
        $"M{x + upper} {y}H{x + width - upper}A{upper} {upper} 0 0 1 {x + width} {y + upper}V{y + height - lower}" +
        $"A{lower} {lower} 0 0 1 {x + width - lower} {y + height}H{x + lower}A{lower} {lower} 0 0 1 {x} {y + height - lower}" +
        $"V{y + upper}A{upper} {upper} 0 0 1 {x + upper} {y}Z";

    public static string Box(float x, float y, float width, float height) => $"M{x} {y}h{width}v{height}h{-width}Z";

    public static string Circle(float x, float y, float radius) => Ellipse(x, y, radius, radius);

    public static string Ellipse(float x, float y, float radiusX, float radiusY) =>
        $"M{x - radiusX} {y}A{radiusX} {radiusY} 0 1 1 {x + radiusX} {y}A{radiusX} {radiusY} 0 1 1 {x - radiusX} {y}Z";

    /// <param name="inner">Distance of the notches from the centre, as a fraction of the radius.</param>
    public static string Star(float x, float y, float radius, int points = 5, float inner = .5f, float turn = -90) =>
        Polygon(Enumerable.Range(0, points * 2).Select(i => Polar(x, y, i % 2 == 0 ? radius : radius * inner, turn + i * 180f / points)));

    public static string Polygon(IEnumerable<(float X, float Y)> corners) =>
        $"M{string.Join('L', corners.Select(c => $"{c.X} {c.Y}"))}Z";

    /// <summary>The area below a smooth line that passes near the given points.</summary>
    public static string Ridge(float bottom, params (float X, float Y)[] points)
    {
        var path = $"M{points[0].X} {bottom}V{points[0].Y}";
        for (var i = 1; i < points.Length - 1; i++)
            path += $"Q{points[i].X} {points[i].Y} {(points[i].X + points[i + 1].X) / 2} {(points[i].Y + points[i + 1].Y) / 2}";
        return $"{path}L{points[^1].X} {points[^1].Y}V{bottom}Z";
    }

    /// <summary>Returns the point at a distance and an angle from a centre. 0 degrees is to the right, and angles increase clockwise.</summary>
    public static (float X, float Y) Polar(float x, float y, float radius, float degrees)
    {
        var (sine, cosine) = MathF.SinCos(degrees * MathF.PI / 180);
        return (x + radius * cosine, y + radius * sine);
    }
}
