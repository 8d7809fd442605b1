using System.Buffers.Binary;
using System.IO.Compression;

namespace Engine.Desktop;

/// <summary>A PNG encoder that is fast but produces large files.</summary>
internal static class Png
{
    private static readonly uint[] CrcTable =
    [
        .. Enumerable.Range(0, 256)
            .Select(static n => Enumerable.Range(0, 8).Aggregate((uint)n, static (c, _) => (c & 1) != 0 ? 0xEDB88320 ^ c >> 1 : c >> 1)),
    ];

    /// <param name="pixels">The red, green, blue and alpha values of each pixel, row by row from the top.</param>
    public static void Write(string path, int width, ReadOnlySpan<byte> pixels)
    {
        using var file = File.Create(path);
        file.Write([0x89, (byte)'P', (byte)'N', (byte)'G', 13, 10, 26, 10]);
        var stride = width * 4;
        Span<byte> header = stackalloc byte[13];
        BinaryPrimitives.WriteInt32BigEndian(header, width);
        BinaryPrimitives.WriteInt32BigEndian(header[4..], pixels.Length / stride);
        (header[8], header[9]) = (8, 6);
        WriteChunk(file, "IHDR"u8, header);
        using var data = new MemoryStream();
        using (var packed = new ZLibStream(data, CompressionLevel.Fastest, leaveOpen: true))
        {
            for (var row = 0; row < pixels.Length; row += stride)
            {
                packed.WriteByte(0);
                packed.Write(pixels.Slice(row, stride));
            }
        }
        WriteChunk(file, "IDAT"u8, data.GetBuffer().AsSpan(0, (int)data.Length));
        WriteChunk(file, "IEND"u8, []);
    }

    public static void WriteChunk(Stream file, ReadOnlySpan<byte> name, ReadOnlySpan<byte> data)
    {
        Span<byte> number = stackalloc byte[4];
        BinaryPrimitives.WriteInt32BigEndian(number, data.Length);
        file.Write(number);
        file.Write(name);
        file.Write(data);
        BinaryPrimitives.WriteUInt32BigEndian(number, ~Crc(data, Crc(name, uint.MaxValue)));
        file.Write(number);
    }

    private static uint Crc(ReadOnlySpan<byte> data, uint check)
    {
        foreach (var value in data)
            check = CrcTable[(byte)(check ^ value)] ^ check >> 8;
        return check;
    }
}
