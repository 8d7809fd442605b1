using System.Numerics;

namespace Engine.Graphics;

/// <summary>The outline around letters. Its lengths have the same unit as the font size.</summary>
/// <param name="Drop">How much further the outline extends at the bottom.</param>
public readonly record struct TextOutline(Color Color, float Width, float Drop);

/// <summary>Draws text that has been laid out.</summary>
public static class TextPainter
{
    /// <param name="area">The area that contains the lines.</param>
    /// <param name="align">The position of the lines in the area, from (0, 0) at the bottom left to (1, 1) at the top right.</param>
    public static void Draw(in Pen pen, TextLayout layout, in TextStyle style, in Box area, Vector2 align, Color color, TextOutline outline)
    {
        var (currentScale, baseScale) = (pen.Transform.M11, pen.BaseScale);
        var isPixelAligned = pen.IsUpright && Math.Abs(currentScale - baseScale) < 0.001f * baseScale;
        // Glyphs are drawn for the text's normal size. If the text is enlarged, they are drawn again, in steps of 25%.
        var scale = isPixelAligned || currentScale <= baseScale
            ? baseScale
            : baseScale * MathF.Pow(1.25f, MathF.Ceiling(MathF.Log(currentScale / baseScale, 1.25f) - 0.01f));
        var top = area.Min.Y + (area.Size.Y - layout.Extent.Y) * align.Y + layout.Extent.Y;
        // All outlines must be drawn before the letters, or they would cover the neighbouring letters.
        if (outline.Width > 0)
            DrawLayer(pen, layout, style, area, align.X, top, outline.Color, outline, scale, isPixelAligned);
        DrawLayer(pen, layout, style, area, align.X, top, color, default, scale, isPixelAligned);
    }

    private static void DrawLayer(
        in Pen pen,
        TextLayout layout,
        in TextStyle style,
        in Box area,
        float align,
        float top,
        Color color,
        in TextOutline outline,
        float scale,
        bool isPixelAligned)
    {
        var glyphs = pen.List.Glyphs;
        var lineHeight = layout.Size * style.LineHeight;
        var packed = pen.Pack(color);
        for (var row = 0; row < layout.Lines.Count; row++)
        {
            var line = layout.Lines[row];
            var baseline = new Vector2(
                area.Min.X + (area.Size.X - line.Width) * align,
                top - row * lineHeight - (lineHeight - layout.Size) / 2 - Font.Ascent * layout.Size);
            var start = isPixelAligned ? Round(Vector2.Transform(baseline, pen.Transform)) : default;
            for (var i = line.First; i < line.End; i++)
            {
                var glyph = layout[i];
                var mask = glyphs.Get(glyph.Font, glyph.Glyph, layout.Size * scale, outline.Width * scale, outline.Drop * scale);
                if (mask.Page == null)
                    continue;
                var letterColor = outline.Width == 0 && glyph.Color is { } own ? own with { A = own.A * color.A } : color;
                var position = (new Vector2(glyph.X, 0) + glyph.Offset) * layout.Size;
                if (isPixelAligned)
                {
                    var corner = start + Round(position * scale) + mask.Corner;
                    var box = new Box(corner - new Vector2(0, mask.Size.Y), corner + new Vector2(mask.Size.X, 0));
                    pen.List.Add(mask.Page, box, mask.Area, letterColor == color ? packed : pen.Pack(letterColor));
                }
                else
                {
                    var corner = baseline + position + mask.Corner / scale;
                    var box = new Box(corner - new Vector2(0, mask.Size.Y / scale), corner + new Vector2(mask.Size.X / scale, 0));
                    pen.Add(mask.Page, box, mask.Area, letterColor);
                }
            }
        }
    }

    private static Vector2 Round(Vector2 point) => new(MathF.Round(point.X), MathF.Round(point.Y));
}
