using System.Buffers.Binary;
using System.Numerics;

namespace Engine.Graphics;

/// <summary>A texture that sprites or letters are parts of; the window keeps it on the graphics card.</summary>
public abstract class TexturePage(int width, int height)
{
    public int Width { get; } = width;

    public int Height { get; } = height;

    public Vector2 Size => new(Width, Height);
}

/// <summary>A page read from a PNG file, or from one that was downloaded.</summary>
/// <param name="path">The file, or a name for what was downloaded.</param>
/// <param name="premultiplied">Whether the file's colours are multiplied by their opacity already.</param>
/// <param name="data">What was downloaded.</param>
public sealed class ImagePage(string path, int width, int height, bool premultiplied = true, byte[]? data = null) : TexturePage(width, height)
{
    // The graphics card takes no larger ones, and a false size must not fill the memory.
    internal const int MaxSize = 8192;

    private const long Signature = unchecked((long)0x89504E470D0A1A0A);

    public string Path { get; } = path;

    public bool Premultiplied { get; } = premultiplied;

    /// <summary>Opens the file so that it can be drawn anew meanwhile.</summary>
    public Stream Open() => data == null ? new FileStream(Path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete) : new MemoryStream(data, writable: false);

    /// <summary>Reads the size of an image, or answers null when there is none in the file, or not all of it.</summary>
    public static ImagePage? ReadInfo(string path, bool premultiplied = true)
    {
        Span<byte> head = stackalloc byte[24];
        Span<byte> end = stackalloc byte[8];
        using var file = File.Exists(path) ? File.OpenHandle(path) : null;
        if (file == null || RandomAccess.Read(file, head, 0) < head.Length || RandomAccess.Read(file, end, RandomAccess.GetLength(file) - end.Length) < end.Length || !end.StartsWith("IEND"u8))
            return null;
        return ReadInfo(path, head, premultiplied, null);
    }

    /// <summary>Reads the size of an image that was downloaded, or answers null when it is none.</summary>
    /// <param name="name">What to call it when it turns out to be damaged.</param>
    public static ImagePage? ReadInfo(string name, byte[] data) => ReadInfo(name, data, premultiplied: false, data);

    private static ImagePage? ReadInfo(string path, ReadOnlySpan<byte> head, bool premultiplied, byte[]? data)
    {
        if (head.Length < 24 || BinaryPrimitives.ReadInt64BigEndian(head) != Signature)
            return null;
        var (width, height) = (BinaryPrimitives.ReadInt32BigEndian(head[16..]), BinaryPrimitives.ReadInt32BigEndian(head[20..]));
        return width is > 0 and <= MaxSize && height is > 0 and <= MaxSize ? new ImagePage(path, width, height, premultiplied, data) : null;
    }
}

/// <summary>A render target: a part of the game is drawn on it, to be shown elsewhere as a sprite.</summary>
public sealed class RenderTargetPage(int width, int height) : TexturePage(width, height)
{
    private readonly DrawList _drawList = new();

    /// <summary>What the page shows, until the window has drawn it.</summary>
    public DrawList? PendingDrawList { get; private set; }

    /// <summary>Draws the page anew; pixels count from its bottom left.</summary>
    public void Draw(Action<DrawList> draw)
    {
        _drawList.Begin(Size);
        draw(_drawList);
        MarkChanged();
    }

    public void MarkChanged() => PendingDrawList = _drawList;

    public void MarkDrawn() => PendingDrawList = null;
}

/// <summary>An alpha mask that is drawn while the game runs, one byte a pixel.</summary>
public sealed class MaskPage(int size) : TexturePage(size, size)
{
    public byte[] Pixels { get; } = new byte[size * size];

    /// <summary>The rows that changed since the window last took them over.</summary>
    public (int First, int End) ChangedRows { get; private set; } = (0, size);

    /// <summary>Whether nothing is drawn from the page any more.</summary>
    public bool IsRetired { get; internal set; }

    public void MarkChanged(int first, int end) =>
        ChangedRows = ChangedRows.First >= ChangedRows.End ? (first, end) : (Math.Min(ChangedRows.First, first), Math.Max(ChangedRows.End, end));

    public void MarkUploaded() => ChangedRows = default;
}
