using System.Numerics;

namespace Engine.Graphics;

/// <summary>A picture that sprites or letters are parts of; the window keeps it on the graphics card.</summary>
public abstract class TexturePage(int width, int height)
{
    public int Width { get; } = width;

    public int Height { get; } = height;

    public Vector2 Size => new(Width, Height);
}

/// <summary>A page read from a PNG file with premultiplied alpha.</summary>
public sealed class ImagePage(string path, int width, int height) : TexturePage(width, height)
{
    public string Path { get; } = path;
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
