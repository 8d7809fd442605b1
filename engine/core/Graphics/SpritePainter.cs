using System.Numerics;

namespace Engine.Graphics;

/// <summary>The direction in which a sprite is filled, from empty to full.</summary>
public enum FillMode
{
    None,
    FromLeft,
    FromRight,
    FromBottom,
    FromTop,
    /// <summary>Around the centre, starting at twelve o'clock.</summary>
    Clockwise,
}

/// <summary>Draws sprites into boxes, either whole or partly filled.</summary>
internal static class SpritePainter
{
    /// <summary>Draws a sprite, or a plain colour if there is none.</summary>
    public static void Draw(in Pen pen, Sprite? sprite, in Box area, in Color color, FillMode mode, float amount)
    {
        var fraction = mode == FillMode.None ? 1 : Math.Clamp(amount, 0, 1);
        if (fraction <= 0)
            return;
        var shown = GetFilledArea(area, mode, fraction);
        if (sprite == null)
        {
            pen.Fill(shown, color);
            return;
        }
        if (mode == FillMode.Clockwise && fraction < 1)
            DrawSector(pen, sprite, area, fraction, color);
        else if (sprite.Borders is { } borders)
            DrawNineSlice(pen, sprite, borders, area, shown, color);
        else
            DrawPart(pen, sprite, area, sprite.Area, shown, color);
    }

    private static Box GetFilledArea(in Box area, FillMode mode, float fraction) => mode switch
    {
        FillMode.FromLeft => area with { Max = new Vector2(area.Min.X + area.Size.X * fraction, area.Max.Y) },
        FillMode.FromRight => area with { Min = new Vector2(area.Max.X - area.Size.X * fraction, area.Min.Y) },
        FillMode.FromBottom => area with { Max = new Vector2(area.Max.X, area.Min.Y + area.Size.Y * fraction) },
        FillMode.FromTop => area with { Min = new Vector2(area.Min.X, area.Max.Y - area.Size.Y * fraction) },
        _ => area,
    };

    /// <summary>Nine-slice scaling: the corners keep their size, the edges are stretched in one direction, and the centre in both.</summary>
    private static void DrawNineSlice(in Pen pen, Sprite sprite, SliceBorders borders, in Box area, in Box shown, in Color color)
    {
        // If the area is too small for the corners, they shrink.
        var cornerSize = Vector2.Max(new Vector2(borders.Left + borders.Right, borders.Top + borders.Bottom), new Vector2(0.001f));
        var squeeze = Vector2.Min(Vector2.One, area.Size * sprite.PixelsPerUnit / cornerSize);
        var scale = new Vector2(Math.Min(squeeze.X, squeeze.Y)) / sprite.PixelsPerUnit;
        var page = sprite.Page.Size;
        ReadOnlySpan<float> x = [area.Min.X, area.Min.X + borders.Left * scale.X, area.Max.X - borders.Right * scale.X, area.Max.X];
        ReadOnlySpan<float> y = [area.Max.Y, area.Max.Y - borders.Top * scale.Y, area.Min.Y + borders.Bottom * scale.Y, area.Min.Y];
        ReadOnlySpan<float> u = [sprite.Area.Min.X, sprite.Area.Min.X + borders.Left / page.X, sprite.Area.Max.X - borders.Right / page.X, sprite.Area.Max.X];
        ReadOnlySpan<float> v = [sprite.Area.Min.Y, sprite.Area.Min.Y + borders.Top / page.Y, sprite.Area.Max.Y - borders.Bottom / page.Y, sprite.Area.Max.Y];
        for (var row = 0; row < 3; row++)
        {
            for (var column = 0; column < 3; column++)
            {
                var slice = new Box(new Vector2(x[column], y[row + 1]), new Vector2(x[column + 1], y[row]));
                var part = new Box(new Vector2(u[column], v[row]), new Vector2(u[column + 1], v[row + 1]));
                DrawPart(pen, sprite, slice, part, shown, color);
            }
        }
        if (pen.IsUpright || shown != area)
            return;
        // Uses the sprite's outermost pixels, not those beside it on the page.
        var (first, last) = (sprite.Area.Min + new Vector2(0.5f) / page, sprite.Area.Max - new Vector2(0.5f) / page);
        for (var i = 0; i < 3; i++)
        {
            pen.FadeEdge(
                sprite.Page, new Vector2(x[i], y[0]), new Vector2(x[i + 1], y[0]), Vector2.UnitY,
                new Vector2(u[i], first.Y), new Vector2(u[i + 1], first.Y), color);
            pen.FadeEdge(
                sprite.Page, new Vector2(x[i], y[3]), new Vector2(x[i + 1], y[3]), -Vector2.UnitY,
                new Vector2(u[i], last.Y), new Vector2(u[i + 1], last.Y), color);
            pen.FadeEdge(
                sprite.Page, new Vector2(x[0], y[i]), new Vector2(x[0], y[i + 1]), -Vector2.UnitX,
                new Vector2(first.X, v[i]), new Vector2(first.X, v[i + 1]), color);
            pen.FadeEdge(
                sprite.Page, new Vector2(x[3], y[i]), new Vector2(x[3], y[i + 1]), Vector2.UnitX,
                new Vector2(last.X, v[i]), new Vector2(last.X, v[i + 1]), color);
        }
    }

    private static void DrawPart(in Pen pen, Sprite sprite, in Box area, in Box part, in Box shown, in Color color)
    {
        var visible = area.Intersect(shown);
        if (visible.Empty)
            return;
        var scale = part.Size / area.Size;
        var (low, high) = (visible.Min - area.Min, area.Max - visible.Max);
        var visiblePart = new Box(part.Min + new Vector2(low.X, high.Y) * scale, part.Max - new Vector2(high.X, low.Y) * scale);
        pen.Add(sprite.Page, visible, visiblePart, color);
    }

    /// <summary>Radial fill: shows a sector of the sprite, like the area that the hand of a clock has passed.</summary>
    private static void DrawSector(in Pen pen, Sprite sprite, in Box area, float fraction, in Color color)
    {
        Span<Vector2> corners = stackalloc Vector2[5];
        Span<Vector2> parts = stackalloc Vector2[5];
        var packed = pen.Pack(color);
        // Draws at most half a turn at a time because the polygon must be convex.
        for (var from = 0f; from < fraction; from += 0.5f)
        {
            var to = Math.Min(from + 0.5f, fraction);
            var count = 0;
            AddPoint(new Vector2(0.5f), area, corners, parts, ref count);
            AddPoint(GetEdgePoint(from), area, corners, parts, ref count);
            // The corners of the square are at odd eighths of a full turn.
            for (var corner = 0.125f; corner < to; corner += 0.25f)
            {
                if (corner > from)
                    AddPoint(GetEdgePoint(corner), area, corners, parts, ref count);
            }
            AddPoint(GetEdgePoint(to), area, corners, parts, ref count);
            pen.Add(sprite.Page, corners[..count], parts[..count], packed);
        }

        void AddPoint(Vector2 point, in Box area, Span<Vector2> corners, Span<Vector2> parts, ref int count)
        {
            corners[count] = area.At(point);
            parts[count++] = sprite.Area.At(new Vector2(point.X, 1 - point.Y));
        }

        static Vector2 GetEdgePoint(float fraction)
        {
            var angle = fraction * MathF.Tau;
            var direction = new Vector2(MathF.Sin(angle), MathF.Cos(angle));
            return new Vector2(0.5f) + direction * (0.5f / Math.Max(Math.Abs(direction.X), Math.Abs(direction.Y)));
        }
    }
}
