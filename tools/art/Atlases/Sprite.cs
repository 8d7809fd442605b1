using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>The widths of the four borders that keep their size when a sprite is stretched (nine-slice scaling).</summary>
public readonly record struct Borders(float Left, float Top, float Right, float Bottom);

/// <summary>A named image.</summary>
/// <param name="Pixels">Premultiplied RGBA, as created by <see cref="NewBitmap"/>.</param>
/// <param name="Origin">The pixel that the game places at an object's position.</param>
public sealed record Sprite(string Name, SKBitmap Pixels, SKPoint Origin = default, Borders? Borders = null)
{
    public static SKBitmap NewBitmap(int width, int height) =>
        new(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));

    /// <summary>Creates a sprite of the given size in pixels. The canvas is transparent at first.</summary>
    public static Sprite Draw(string name, int width, int height, Action<SKCanvas> draw, SKPoint origin = default, Borders? borders = null)
    {
        var pixels = NewBitmap(width, height);
        pixels.Erase(SKColors.Transparent);
        using var canvas = new SKCanvas(pixels);
        draw(canvas);
        return new Sprite(name, pixels, origin, borders);
    }

    /// <summary>Returns a scaled copy of the sprite, without <see cref="Borders"/>.</summary>
    public Sprite Scale(float factor) => Draw(Name, (int)(Pixels.Width * factor), (int)(Pixels.Height * factor), canvas =>
    {
        canvas.Scale(factor);
        using var image = SKImage.FromBitmap(Pixels);
        canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
    }, new SKPoint(Origin.X * factor, Origin.Y * factor));

    /// <summary>Returns the sprite without its transparent borders.</summary>
    public Sprite Trim()
    {
        int left = Pixels.Width, top = Pixels.Height, right = 0, bottom = 0;
        var pixels = Pixels.GetPixelSpan();
        for (var y = 0; y < Pixels.Height; y++)
        {
            for (var x = 0; x < Pixels.Width; x++)
            {
                if (pixels[y * Pixels.RowBytes + x * 4 + 3] == 0)
                    continue;
                left = Math.Min(left, x);
                right = Math.Max(right, x + 1);
                top = Math.Min(top, y);
                bottom = y + 1;
            }
        }

        if (right == 0)
            throw new InvalidOperationException($"Sprite {Name} is empty.");
        if ((left, top, right, bottom) == (0, 0, Pixels.Width, Pixels.Height))
            return this;

        var kept = NewBitmap(right - left, bottom - top);
        for (var y = 0; y < kept.Height; y++)
            pixels.Slice((top + y) * Pixels.RowBytes + left * 4, kept.Width * 4).CopyTo(kept.GetPixelSpan()[(y * kept.RowBytes)..]);
        var borders = Borders is { } c
            ? new Borders(
                Math.Max(0, c.Left - left), Math.Max(0, c.Top - top),
                Math.Max(0, c.Right - Pixels.Width + right), Math.Max(0, c.Bottom - Pixels.Height + bottom))
            : default(Borders?);
        return new Sprite(Name, kept, new SKPoint(Origin.X - left, Origin.Y - top), borders);
    }
}
