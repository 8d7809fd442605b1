using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Parts;

namespace Taloran.Art.Interface;

/// <summary>The icon of the game's window, a bitmap that is built into the program.</summary>
public static class WindowIcon
{
    private const int Size = 128;

    public static void Write()
    {
        var icon = Sprite.Draw("icon", Size, Size, canvas =>
        {
            var painter = new Painter(canvas);
            using (painter.At(Size / 2f, Size / 2f, .96f))
                Honours.CrownedShield(painter);
        });
        using var pixels = new SKBitmap(new SKImageInfo(Size, Size, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        icon.Pixels.PeekPixels().ReadPixels(pixels.PeekPixels());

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
        // The lowest row comes first.
        for (var row = Size - 1; row >= 0; row--)
            file.Write(pixels.GetPixelSpan().Slice(row * pixels.RowBytes, Size * 4));
        WholeFile.Write(Path.Combine(Folders.Game, "Icon.bmp"), bytes.WriteTo);
    }
}
