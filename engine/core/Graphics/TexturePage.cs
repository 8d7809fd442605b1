using System.Buffers.Binary;
using System.Numerics;

namespace Engine.Graphics;

/// <summary>A texture with sprites or glyphs. The window creates it on the graphics card.</summary>
public abstract class TexturePage(int width, int height)
{
    public int Width { get; } = width;

    public int Height { get; } = height;

    public Vector2 Size => new(Width, Height);
}

/// <summary>A page from a PNG file or a downloaded PNG image.</summary>
/// <param name="path">The path of the file, or a name for the downloaded image.</param>
/// <param name="premultiplied">Whether the colours are already multiplied by their opacity.</param>
/// <param name="data">The downloaded image, or null for a file.</param>
public sealed class ImagePage(string path, int width, int height, bool premultiplied = true, byte[]? data = null) : TexturePage(width, height)
{
    // The maximum width and height of an image in pixels. Not every graphics card supports larger textures. The limit also protects
    // against damaged files that claim a huge size.
    internal const int MaxSize = 8192;

    private const long Signature = unchecked((long)0x89504E470D0A1A0A);

    public string Path { get; } = path;

    public bool Premultiplied { get; } = premultiplied;

    /// <summary>Opens the image. The file can be replaced while it is open.</summary>
    public Stream Open() => data == null
        ? new FileStream(Path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete)
        : new MemoryStream(data, writable: false);

    /// <summary>Reads the size of a PNG file. Returns null if the file is missing, incomplete, too large or not an image.</summary>
    public static ImagePage? ReadInfo(string path, bool premultiplied = true)
    {
        Span<byte> header = stackalloc byte[24];
        Span<byte> end = stackalloc byte[8];
        using var file = File.Exists(path) ? File.OpenHandle(path) : null;
        if (file == null
            || RandomAccess.Read(file, header, 0) < header.Length
            || RandomAccess.Read(file, end, RandomAccess.GetLength(file) - end.Length) < end.Length
            || !end.StartsWith("IEND"u8))
            return null;
        return ReadInfo(path, header, premultiplied, null);
    }

    /// <summary>Reads the size of a downloaded PNG image. Returns null if the image is too large or the data is not an image.</summary>
    /// <param name="name">The name of the image in error messages.</param>
    public static ImagePage? ReadInfo(string name, byte[] data) => ReadInfo(name, data, premultiplied: false, data);

    private static ImagePage? ReadInfo(string path, ReadOnlySpan<byte> header, bool premultiplied, byte[]? data)
    {
        if (header.Length < 24 || BinaryPrimitives.ReadInt64BigEndian(header) != Signature)
            return null;
        var (width, height) = (BinaryPrimitives.ReadInt32BigEndian(header[16..]), BinaryPrimitives.ReadInt32BigEndian(header[20..]));
        return width is > 0 and <= MaxSize && height is > 0 and <= MaxSize ? new ImagePage(path, width, height, premultiplied, data) : null;
    }
}

/// <summary>A render target: code draws on it, and the result is shown elsewhere as a sprite.</summary>
public sealed class RenderTargetPage(int width, int height) : TexturePage(width, height)
{
    private readonly DrawList _drawList = new();

    /// <summary>The new contents of the page, or null if there is nothing for the window to draw.</summary>
    public DrawList? PendingDrawList { get; private set; }

    /// <summary>Draws the page again. Positions are in pixels from the bottom left.</summary>
    public void Draw(Action<DrawList> draw)
    {
        _drawList.Begin(Size);
        draw(_drawList);
        MarkChanged();
    }

    public void MarkChanged() => PendingDrawList = _drawList;

    public void MarkDrawn() => PendingDrawList = null;
}

/// <summary>An alpha mask that is drawn while the game runs, with one byte per pixel.</summary>
public sealed class MaskPage(int size) : TexturePage(size, size)
{
    public byte[] Pixels { get; } = new byte[size * size];

    /// <summary>The rows that have changed since the window last uploaded them.</summary>
    public (int First, int End) ChangedRows { get; private set; } = (0, size);

    /// <summary>Whether a new page has replaced this one.</summary>
    public bool IsRetired { get; internal set; }

    public void MarkChanged(int first, int end) =>
        ChangedRows = ChangedRows.First >= ChangedRows.End ? (first, end) : (Math.Min(ChangedRows.First, first), Math.Max(ChangedRows.End, end));

    public void MarkUploaded() => ChangedRows = default;
}
