using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Reads and writes PNG files with premultiplied alpha, which the game expects.</summary>
public static class PremultipliedPng
{
    public static SKBitmap Read(string path)
    {
        using var codec = SKCodec.Create(path);
        // Declares the pixels as not premultiplied. Otherwise, the decoder would premultiply them again.
        using var unpremultiplied = new SKBitmap(new SKImageInfo(codec.Info.Width, codec.Info.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        codec.GetPixels(unpremultiplied.Info, unpremultiplied.GetPixels());
        var pixels = Sprite.NewBitmap(unpremultiplied.Width, unpremultiplied.Height);
        unpremultiplied.GetPixelSpan().CopyTo(pixels.GetPixelSpan());
        return pixels;
    }

    public static void Write(SKBitmap pixels, string path)
    {
        using var unpremultiplied = new SKPixmap(pixels.Info.WithAlphaType(SKAlphaType.Unpremul), pixels.GetPixels(), pixels.RowBytes);
        AtomicFile.Write(path, file =>
        {
            if (!unpremultiplied.Encode(file, new SKPngEncoderOptions(SKPngEncoderFilterFlags.AllFilters, 9)))
                throw new IOException($"Could not encode {path}.");
        });
    }
}
