/*
 * Builds the lines from contour commands that the caller issues: Begin, then Line and Curve, and
 * End after the last contour. Points are scaled on arrival, so the state and the collected lines
 * are both in pixels.
 */
using System.Numerics;

namespace Engine.Graphics;

/// <summary>Flattens Bézier curves: follows the contours of a letter and turns them into short lines.</summary>
/// <param name="scale">Pixels for one unit of the font.</param>
internal sealed class Outline(float scale, List<(Vector2 From, Vector2 To)> lines)
{
    private Vector2 _start;
    private Vector2 _at;

    public void Begin(Vector2 point)
    {
        // Closes the previous contour while its start is still known. For the first contour both
        // points are zero, so nothing is added.
        End();
        _start = _at = point * scale;
    }

    public void End() => LineTo(_start);

    public void Line(Vector2 end) => LineTo(end * scale);

    public void Curve(Vector2 bend, Vector2 end)
    {
        var (from, middle, to) = (_at, bend * scale, end * scale);
        var steps = Steps((from - 2 * middle + to).Length());
        for (var i = 1; i <= steps; i++)
        {
            var t = (float)i / steps;
            LineTo(Vector2.Lerp(Vector2.Lerp(from, middle, t), Vector2.Lerp(middle, to, t), t));
        }
    }

    public void Curve(Vector2 first, Vector2 second, Vector2 end)
    {
        var (a, b, c, d) = (_at, first * scale, second * scale, end * scale);
        var steps = Steps(Math.Max((a - 2 * b + c).Length(), (b - 2 * c + d).Length()) * 1.5f);
        for (var i = 1; i <= steps; i++)
        {
            var t = (float)i / steps;
            var (ab, bc, cd) = (Vector2.Lerp(a, b, t), Vector2.Lerp(b, c, t), Vector2.Lerp(c, d, t));
            LineTo(Vector2.Lerp(Vector2.Lerp(ab, bc, t), Vector2.Lerp(bc, cd, t), t));
        }
    }

    /// <summary>
    /// A bend of 4 pixels gives 2 * 1.2 = 2.4, so 3 steps. The minimum of 1 makes even a straight
    /// curve reach its end.
    /// </summary>
    private static int Steps(float bend) => Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(bend) * 1.2f), 1, 12);

    private void LineTo(Vector2 point)
    {
        if (point == _at)
            return;
        lines.Add((_at, point));
        _at = point;
    }
}
