using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Parts;

namespace Taloran.Art.Interface;

/// <summary>Writes the game's icon: a bitmap for the window, and an ICO file for the program on Windows.</summary>
public static class WindowIcon
{
    private const int Size = 128;

    // The sizes that Windows uses in lists, on the desktop and for large tiles.
    private static readonly int[] FileSizes = [16, 24, 32, 48, 64, 256];

    public static void Write()
    {
        WriteBitmap();
        WriteIcon();
    }

    private static Sprite Draw(int size) => Sprite.Draw("icon", size, size, canvas =>
    {
        var painter = new Painter(canvas);
        using (painter.At(size / 2f, size / 2f, .96f * size / Size))
            Honours.CrownedShield(painter);
    });

    private static void WriteBitmap()
    {
        using var pixels = new SKBitmap(new SKImageInfo(Size, Size, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        Draw(Size).Pixels.PeekPixels().ReadPixels(pixels.PeekPixels());

        using var bytes = new MemoryStream();
        using var file = new BinaryWriter(bytes);
        const int head = 54;
        file.Write("BM"u8);
        file.Write(head + pixels.ByteCount);
        file.Write(0);
        file.Write(head);
        file.Write(40);
        file.Write(Size);
        file.Write(Size);
        file.Write((short)1);
        file.Write((short)32);
        file.Write(new byte[24]);
        // BMP files start with the bottom row.
        for (var row = Size - 1; row >= 0; row--)
            file.Write(pixels.GetPixelSpan().Slice(row * pixels.RowBytes, Size * 4));
        AtomicFile.Write(Path.Combine(Folders.Game, "Icon.bmp"), bytes.WriteTo);
    }

    private static void WriteIcon()
    {
        var pictures = FileSizes.Select(static size => Draw(size).Pixels.Encode(SKEncodedImageFormat.Png, 100).ToArray()).ToArray();
        using var bytes = new MemoryStream();
        using var file = new BinaryWriter(bytes);
        file.Write((short)0);
        file.Write((short)1);
        file.Write((short)pictures.Length);
        var start = 6 + 16 * pictures.Length;
        foreach (var (size, picture) in FileSizes.Zip(pictures))
        {
            // ICO files store a width or height of 256 as 0.
            file.Write((byte)size);
            file.Write((byte)size);
            file.Write((short)0);
            file.Write((short)1);
            file.Write((short)32);
            file.Write(picture.Length);
            file.Write(start);
            start += picture.Length;
        }
        foreach (var picture in pictures)
            file.Write(picture);
        AtomicFile.Write(Path.Combine(Folders.Game, "Icon.ico"), bytes.WriteTo);
    }
}
