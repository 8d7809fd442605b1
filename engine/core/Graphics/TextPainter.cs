using System.Numerics;

namespace Engine.Graphics;

/// <summary>The border around letters and the drop below them, in the units of the letter size.</summary>
public readonly record struct TextEdge(Color Color, float Border, float Drop);

/// <summary>Adds the letters of a text that was set to a picture.</summary>
public static class TextPainter
{
    /// <param name="area">The area in which the lines lie.</param>
    /// <param name="align">Where in the area they lie, in shares of the free room from its bottom left.</param>
    public static void Draw(in Pen pen, TextLayout text, in TextStyle style, in Box area, Vector2 align, Color color, TextEdge edge)
    {
        var (actual, rest) = (pen.Transform.M11, pen.Rest);
        var exact = pen.Upright && Math.Abs(actual - rest) < 0.001f * rest;
        // Text that grows beyond its size is drawn anew in steps; below its size the sharp letters shrink well.
        var scale = exact || actual <= rest ? rest : rest * MathF.Pow(1.25f, MathF.Ceiling(MathF.Log(actual / rest, 1.25f) - 0.01f));
        var top = area.Min.Y + (area.Size.Y - text.Extent.Y) * align.Y + text.Extent.Y;
        // All borders lie below all letters, or they would cover their neighbours.
        if (edge.Border > 0)
            DrawLayer(pen, text, style, area, align.X, top, edge.Color, edge, scale, exact);
        DrawLayer(pen, text, style, area, align.X, top, color, default, scale, exact);
    }

    private static void DrawLayer(in Pen pen, TextLayout text, in TextStyle style, in Box area, float align, float top, Color color, in TextEdge edge, float scale, bool exact)
    {
        var glyphs = pen.List.Glyphs;
        var lineHeight = text.Size * style.LineHeight;
        var packed = pen.Pack(color);
        for (var row = 0; row < text.Lines.Count; row++)
        {
            var line = text.Lines[row];
            var foot = new Vector2(area.Min.X + (area.Size.X - line.Width) * align, top - row * lineHeight - (lineHeight - text.Size) / 2 - Font.Ascent * text.Size);
            var start = exact ? Round(Vector2.Transform(foot, pen.Transform)) : default;
            for (var i = line.First; i < line.End; i++)
            {
                var letter = text[i];
                var mask = glyphs.Get(letter.Font, letter.Glyph, text.Size * scale, edge.Border * scale, edge.Drop * scale);
                if (mask.Page == null)
                    continue;
                var letterColor = edge.Border == 0 && letter.Color is { } own ? own with { A = own.A * color.A } : color;
                var place = (new Vector2(letter.X, 0) + letter.Offset) * text.Size;
                if (exact)
                {
                    var corner = start + Round(place * scale) + mask.Corner;
                    var box = new Box(corner - new Vector2(0, mask.Size.Y), corner + new Vector2(mask.Size.X, 0));
                    pen.List.Add(mask.Page, box, mask.Area, letterColor == color ? packed : pen.Pack(letterColor));
                }
                else
                {
                    var corner = foot + place + mask.Corner / scale;
                    pen.Add(mask.Page, new Box(corner - new Vector2(0, mask.Size.Y / scale), corner + new Vector2(mask.Size.X / scale, 0)), mask.Area, letterColor);
                }
            }
        }
    }

    private static Vector2 Round(Vector2 point) => new(MathF.Round(point.X), MathF.Round(point.Y));
}
