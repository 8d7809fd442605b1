using SkiaSharp;

namespace Taloran.Art.Interface.Drawing;

/// <summary>Draws SVG paths in the style of the interface: thick ink lines, and light from the top left.</summary>
public sealed class Painter(SKCanvas canvas)
{
    private static readonly SKTypeface Heavy = SKTypeface.FromFile(Path.Combine(Folders.Content, "..", "fonts", "TaloranRound-Heavy.ttf"));

    private float _lineScale = 1;

    /// <summary>Moves, scales and turns everything that is drawn until the result is disposed.</summary>
    public Scope At(float x, float y, float scale = 1, float turn = 0) => Stretched(x, y, scale, scale, turn);

    /// <summary>Moves and stretches everything that is drawn until the result is disposed. A negative scale mirrors it.</summary>
    public Scope Stretched(float x, float y, float scaleX, float scaleY, float turn = 0)
    {
        var scope = new Scope(this, canvas.Save());
        canvas.Translate(x, y);
        canvas.RotateDegrees(turn);
        canvas.Scale(scaleX, scaleY);
        return scope;
    }

    /// <summary>Clips everything that is drawn to a shape until the result is disposed.</summary>
    public Scope Inside(string path)
    {
        var scope = new Scope(this, canvas.Save());
        using var shape = Parse(path);
        canvas.ClipPath(shape, SKClipOperation.Intersect, true);
        return scope;
    }

    /// <summary>
    /// Multiplies the width of all lines by a factor until the result is disposed. Images that are shown much larger
    /// than usual need thinner lines.
    /// </summary>
    public Scope ThinLines(float factor)
    {
        var scope = new Scope(this, canvas.Save());
        _lineScale *= factor;
        return scope;
    }

    /// <summary>Applies a colour matrix and an opacity to everything that is drawn until the result is disposed.</summary>
    public Scope Layer(float[]? colours, float opacity = 1)
    {
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha((byte)MathF.Round(255 * opacity)) };
        if (colours != null)
            paint.ColorFilter = SKColorFilter.CreateColorMatrix(colours);
        return new Scope(this, canvas.SaveLayer(paint));
    }

    public void Fill(string path, Tone colour, float opacity = 1)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = colour.ToColor(opacity) };
        Draw(path, paint);
    }

    /// <summary>Fills a shape and draws its outline.</summary>
    public void Fill(string path, Tone colour, Tone line, float width)
    {
        Fill(path, colour);
        Line(path, line, width);
    }

    /// <summary>Fills a shape with a vertical gradient of several colours.</summary>
    public void FillGradient(string path, float top, float bottom, params (float Share, Tone Colour)[] colours)
    {
        using var shader = SKShader.CreateLinearGradient(
            new SKPoint(0, top), new SKPoint(0, bottom), [.. colours.Select(c => c.Colour.ToColor())], [.. colours.Select(c => c.Share)], SKShaderTileMode.Clamp);
        Draw(path, shader);
    }

    /// <summary>Fills a shape with one colour whose opacity changes from top to bottom.</summary>
    public void FillFading(string path, float top, float bottom, Tone colour, float from, float to)
    {
        using var shader = SKShader.CreateLinearGradient(
            new SKPoint(0, top), new SKPoint(0, bottom), [colour.ToColor(from), colour.ToColor(to)], null, SKShaderTileMode.Clamp);
        Draw(path, shader);
    }

    /// <summary>Fills a shape with a gradient that spreads from a point.</summary>
    public void FillRadial(string path, float x, float y, float radius, Tone centre, Tone edge)
    {
        using var shader = SKShader.CreateRadialGradient(new SKPoint(x, y), radius, [centre.ToColor(), edge.ToColor()], null, SKShaderTileMode.Clamp);
        Draw(path, shader);
    }

    public void Line(string path, Tone colour, float width, float opacity = 1, bool dashed = false)
    {
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Color = colour.ToColor(opacity),
            IsStroke = true,
            StrokeWidth = width * _lineScale,
            StrokeCap = SKStrokeCap.Round,
            StrokeJoin = SKStrokeJoin.Round,
        };
        if (dashed)
            (paint.PathEffect, paint.StrokeCap) = (SKPathEffect.CreateDash([14, 11], 0), SKStrokeCap.Butt);
        Draw(path, paint);
    }

    /// <summary>Draws a line with an ink outline, for example a pole or a cord.</summary>
    public void Bar(string path, Tone colour, float width, float ink = 7)
    {
        Line(path, Palette.Ink, width + ink);
        Line(path, colour, width);
    }

    /// <summary>Draws a shape like a solid toy, with shade along the lower right, light along the upper left, and an ink outline.</summary>
    public void Toy(string path, Tone colour, float shade = 5, float rim = 2.5f, float ink = 3.5f, Tone? dark = null, Tone? light = null, Action? detail = null)
    {
        using var shape = Parse(path);
        var scope = canvas.Save();
        canvas.ClipPath(shape, SKClipOperation.Intersect, true);
        canvas.DrawColor((dark ?? Palette.Shade(colour)).ToColor());
        var face = canvas.Save();
        ClipShifted(shape, -shade);
        canvas.DrawColor((rim > 0 ? light ?? Palette.Light(colour) : colour).ToColor());
        ClipShifted(shape, rim);
        canvas.DrawColor(colour.ToColor());
        canvas.RestoreToCount(face);
        detail?.Invoke();
        canvas.RestoreToCount(scope);
        if (ink > 0)
            Line(path, Palette.Ink, ink);
    }

    /// <summary>Draws an image at the given size. The action must draw it about 100 wide.</summary>
    public void Place(Action<Painter> draw, float x, float y, float size, float turn = 0)
    {
        using (At(x, y, size / 100, turn))
            draw(this);
    }

    public void Oval(float x, float y, float radiusX, float radiusY, Tone colour, float opacity = 1)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = colour.ToColor(opacity) };
        canvas.DrawOval(x, y, radiusX, radiusY, paint);
    }

    public void Dot(float x, float y, float radius, Tone colour, float opacity = 1) => Oval(x, y, radius, radius, colour, opacity);

    /// <summary>Draws light that fades to nothing at its edge.</summary>
    public void Glow(float x, float y, float radius, Tone colour, float opacity = .8f, float? radiusY = null)
    {
        using var at = Stretched(x, y, 1, (radiusY ?? radius) / radius);
        using var shader = SKShader.CreateRadialGradient(default, radius, [colour.ToColor(opacity), colour.ToColor(0)], null, SKShaderTileMode.Clamp);
        Draw(Shapes.Circle(0, 0, radius), shader);
    }

    /// <summary>Draws beams that start at a point and fade outwards.</summary>
    /// <param name="duty">The fraction of the circle that the beams cover.</param>
    public void Rays(float x, float y, float radius, int count, Tone colour, float opacity = .25f, float turn = 0, float duty = .5f)
    {
        using var shader = SKShader.CreateRadialGradient(
            new SKPoint(x, y), radius, [colour.ToColor(opacity), colour.ToColor(opacity), colour.ToColor(0)], [0, .45f, 1], SKShaderTileMode.Clamp);
        var step = 360f / count;
        Draw(string.Concat(Enumerable.Range(0, count).Select(i => Shapes.Polygon(
            [(x, y), Shapes.Polar(x, y, radius, turn + i * step), Shapes.Polar(x, y, radius, turn + (i + duty) * step)]))), shader);
    }

    /// <summary>Draws the soft shadow of a shape.</summary>
    public void Shadow(string path, float x = 2, float y = 6, float blur = 4, float opacity = .38f, Tone? colour = null)
    {
        using var at = At(x, y);
        using var soft = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, blur);
        using var paint = new SKPaint { IsAntialias = true, Color = (colour ?? Palette.Night).ToColor(opacity), MaskFilter = soft };
        Draw(path, paint);
    }

    /// <summary>Returns the outlines of a string's letters as an SVG path. Capital letters are centred on the given point.</summary>
    public static string GetTextOutline(string text, float x, float y, float size)
    {
        using var font = new SKFont(Heavy, size) { Subpixel = true };
        using var path = font.GetTextPath(text, new SKPoint(x - font.MeasureText(text) / 2, y + size * .34f));
        return path.ToSvgPathData();
    }

    private static SKPath Parse(string path) =>
        SKPath.ParseSvgPathData(path) ?? throw new ArgumentException($"This is not a valid SVG path: {path}");

    private void ClipShifted(SKPath shape, float by)
    {
        using var moved = new SKPath(shape);
        moved.Transform(SKMatrix.CreateTranslation(by, by));
        canvas.ClipPath(moved, SKClipOperation.Intersect, true);
    }

    private void Draw(string path, SKShader shader)
    {
        using var paint = new SKPaint { IsAntialias = true, Shader = shader };
        Draw(path, paint);
    }

    private void Draw(string path, SKPaint paint)
    {
        using var shape = Parse(path);
        canvas.DrawPath(shape, paint);
    }

    /// <summary>Undoes a change to the painter when it is disposed.</summary>
    public readonly struct Scope(Painter painter, int level) : IDisposable
    {
        private readonly float _lineScale = painter._lineScale;

        public void Dispose() => painter.Restore(level, _lineScale);
    }

    private void Restore(int level, float lineScale)
    {
        canvas.RestoreToCount(level);
        _lineScale = lineScale;
    }
}
