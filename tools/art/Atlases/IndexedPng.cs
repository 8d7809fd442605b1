using System.Buffers.Binary;
using System.IO.Compression;
using System.Runtime.InteropServices;
using Engine.Desktop;
using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Writes PNG files with a palette of up to 256 colours. Full-colour files would be much larger and slower to read.</summary>
public static class IndexedPng
{
    public static void Write(SKBitmap picture, string path)
    {
        var pixels = MemoryMarshal.Cast<byte, uint>(picture.GetPixelSpan());
        var table = new ColourTable(pixels);
        using var file = new MemoryStream();
        file.Write([0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10]);

        Span<byte> header = stackalloc byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, picture.Width);
        BinaryPrimitives.WriteInt32BigEndian(header[4..], picture.Height);
        (header[8], header[9]) = (8, 3);
        Png.WriteChunk(file, "IHDR"u8, header);
        Png.WriteChunk(file, "PLTE"u8, [.. table.Colours.SelectMany(c => new[] { (byte)c, (byte)(c >> 8), (byte)(c >> 16) })]);
        Png.WriteChunk(file, "tRNS"u8, [.. table.Colours.Select(c => (byte)(c >> 24))]);

        using var data = new MemoryStream();
        using (var packed = new ZLibStream(data, CompressionLevel.SmallestSize))
        {
            var row = new byte[picture.Width + 1];
            for (var y = 0; y < picture.Height; y++)
            {
                for (var x = 0; x < picture.Width; x++)
                    row[x + 1] = table.IndexOf(pixels[y * picture.Width + x]);
                packed.Write(row);
            }
        }

        Png.WriteChunk(file, "IDAT"u8, data.ToArray());
        Png.WriteChunk(file, "IEND"u8, []);
        AtomicFile.Write(path, file.WriteTo);
    }
}
