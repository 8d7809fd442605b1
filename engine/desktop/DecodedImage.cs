using System.Runtime.InteropServices;
using Engine.Graphics;
using StbImageSharp;

namespace Engine.Desktop;

/// <summary>
/// The pixels of a texture page, with mipmaps in half and quarter size. They are in native memory because the managed heap could
/// keep the space of pages that are no longer needed.
/// </summary>
internal sealed unsafe class DecodedImage : IDisposable
{
    /// <summary>
    /// The number of mipmaps: half and quarter size. In smaller mipmaps, neighbouring sprites on a page would mix.
    /// </summary>
    public const int SmallerMipLevels = 2;

    private readonly int _width;
    private readonly int _height;
    private uint* _pixels;
    private uint* _smaller;

    /// <param name="pixels">The pixels from the decoder. From now on, they belong to this object.</param>
    private DecodedImage(byte* pixels, int width, int height)
    {
        _pixels = (uint*)pixels;
        (_width, _height) = (width, height);
        _smaller = (uint*)NativeMemory.Alloc((nuint)GetLevelOffset(SmallerMipLevels + 1), sizeof(uint));
    }

    ~DecodedImage() => Free();

    public static DecodedImage Read(ImagePage page)
    {
        using var file = page.Open();
        int width, height, channels;
        var pixels = StbImage.stbi__load_and_postprocess_8bit(
            new StbImage.stbi__context(file), &width, &height, &channels, (int)ColorComponents.RedGreenBlueAlpha);
        if (pixels == null)
            throw new InvalidDataException($"This is not a readable image: {StbImage.stbi__g_failure_reason}.");
        var image = new DecodedImage(pixels, width, height);
        if (!page.Premultiplied)
            Premultiply(MemoryMarshal.AsBytes(image.GetPixels(0)));
        for (var level = 1; level <= SmallerMipLevels; level++)
            image.Halve(level);
        return image;
    }

    public (int Width, int Height) GetSize(int level) => (Math.Max(_width >> level, 1), Math.Max(_height >> level, 1));

    public Span<uint> GetPixels(int level)
    {
        ObjectDisposedException.ThrowIf(_pixels == null, this);
        var (width, height) = GetSize(level);
        return new Span<uint>(level == 0 ? _pixels : _smaller + GetLevelOffset(level), width * height);
    }

    public void Dispose()
    {
        Free();
        GC.SuppressFinalize(this);
    }

    /// <summary>Returns where the pixels of a smaller level start.</summary>
    private int GetLevelOffset(int level)
    {
        var start = 0;
        for (var larger = 1; larger < level; larger++)
        {
            var (width, height) = GetSize(larger);
            start += width * height;
        }
        return start;
    }

    private void Free()
    {
        Marshal.FreeHGlobal((nint)_pixels);
        NativeMemory.Free(_smaller);
        _pixels = _smaller = null;
    }

    private static void Premultiply(Span<byte> pixels)
    {
        for (var i = 0; i < pixels.Length; i += 4)
        {
            for (var channel = i; channel < i + 3; channel++)
                pixels[channel] = (byte)(pixels[channel] * pixels[i + 3] / 255);
        }
    }

    private void Halve(int level)
    {
        var (width, height) = GetSize(level - 1);
        var (newWidth, newHeight) = GetSize(level);
        ReadOnlySpan<byte> pixels = MemoryMarshal.AsBytes(GetPixels(level - 1));
        var half = MemoryMarshal.AsBytes(GetPixels(level));
        var (right, down) = (width > 1 ? 4 : 0, height > 1 ? width * 4 : 0);
        for (var y = 0; y < newHeight; y++)
        {
            for (var x = 0; x < newWidth; x++)
            {
                var from = (y * 2 * width + x * 2) * 4;
                for (var channel = 0; channel < 4; channel++, from++)
                {
                    var sum = pixels[from] + pixels[from + right] + pixels[from + down] + pixels[from + right + down];
                    half[(y * newWidth + x) * 4 + channel] = (byte)((sum + 2) / 4);
                }
            }
        }
    }
}
