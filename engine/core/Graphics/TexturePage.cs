using System.Buffers.Binary;
using System.Numerics;

namespace Engine.Graphics;

/// <summary>A picture that sprites or letters are parts of; the window keeps it on the graphics card.</summary>
public abstract class TexturePage(int width, int height)
{
    public int Width { get; } = width;

    public int Height { get; } = height;

    public Vector2 Size => new(Width, Height);
}

/// <summary>A page read from a PNG file.</summary>
/// <param name="premultiplied">Whether the file's colours are multiplied by their opacity already.</param>
public sealed class ImagePage(string path, int width, int height, bool premultiplied = true) : TexturePage(width, height)
{
    private const long Signature = unchecked((long)0x89504E470D0A1A0A);

    public string Path { get; } = path;

    public bool Premultiplied { get; } = premultiplied;

    /// <summary>Reads the size of an image, or answers null when the file holds none.</summary>
    public static ImagePage? Find(string path, bool premultiplied = true)
    {
        Span<byte> head = stackalloc byte[24];
        using var file = File.OpenRead(path);
        return file.ReadAtLeast(head, head.Length, throwOnEndOfStream: false) == head.Length && BinaryPrimitives.ReadInt64BigEndian(head) == Signature
            ? new ImagePage(path, BinaryPrimitives.ReadInt32BigEndian(head[16..]), BinaryPrimitives.ReadInt32BigEndian(head[20..]), premultiplied)
            : null;
    }
}

/// <summary>A page that is drawn while the game runs; holds opacity only, one byte a pixel.</summary>
public sealed class MaskPage(int size) : TexturePage(size, size)
{
    public byte[] Pixels { get; } = new byte[size * size];

    /// <summary>The rows that changed since the window last took them over.</summary>
    public (int First, int End) Changed { get; private set; } = (0, size);

    /// <summary>Whether nothing is drawn from the page any more.</summary>
    public bool Retired { get; internal set; }

    public void Touch(int first, int end) =>
        Changed = Changed.First >= Changed.End ? (first, end) : (Math.Min(Changed.First, first), Math.Max(Changed.End, end));

    public void TakenOver() => Changed = default;
}
