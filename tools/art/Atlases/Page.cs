using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>A page of an atlas, while sprites are being placed on it.</summary>
/// <param name="size">Width and height in pixels. If the first sprite is larger, the page grows to fit it.</param>
internal sealed class Page(string path, int size)
{
    /// <summary>
    /// The minimum number of pixels between sprites. In the smallest mipmap, which is a quarter of the size, one pixel remains.
    /// </summary>
    private const int Gap = 4;

    /// <summary>
    /// An existing page is only replaced if a colour channel differs by more than this. Other computers may draw slightly different
    /// colours.
    /// </summary>
    private const int Tolerance = 3;

    private readonly List<(Sprite Sprite, SKPointI Position)> _sprites = [];
    private Skyline _skyline = new(size + Gap, size + Gap);

    public string Name => Path.GetFileName(path);

    /// <summary>The size of the page in pixels, once <see cref="Write"/> has been called.</summary>
    public SKSizeI Size { get; private set; }

    public bool IsEmpty => _sprites.Count == 0;

    /// <summary>Adds a sprite at the position that it had before.</summary>
    public void AddAt(Sprite sprite, SKPointI position)
    {
        _skyline.Fill(position, GetPaddedSize(sprite));
        _sprites.Add((sprite, position));
    }

    public bool TryAdd(Sprite sprite, out SKPointI position)
    {
        var paddedSize = GetPaddedSize(sprite);
        if (IsEmpty)
            _skyline = new Skyline(Math.Max(size + Gap, paddedSize.Width), Math.Max(size + Gap, paddedSize.Height));
        if (!_skyline.TryPlace(paddedSize, out position))
            return false;
        _sprites.Add((sprite, position));
        return true;
    }

    /// <summary>Writes the page unless its file already shows all sprites. Returns whether the page was written.</summary>
    public bool Write(bool usePalette)
    {
        if (IsCurrent())
            return false;
        Size = new SKSizeI(_skyline.UsedSize.Width - Gap, _skyline.UsedSize.Height - Gap);
        using var pixels = Sprite.NewBitmap(Size.Width, Size.Height);
        pixels.Erase(SKColors.Transparent);
        foreach (var (sprite, position) in _sprites)
        {
            for (var y = 0; y < sprite.Pixels.Height; y++)
                GetRow(sprite.Pixels, default, y, sprite).CopyTo(GetRow(pixels, position, y, sprite));
        }

        if (usePalette)
            IndexedPng.Write(pixels, path);
        else
            PremultipliedPng.Write(pixels, path);
        return true;
    }

    private bool IsCurrent()
    {
        if (!File.Exists(path))
            return false;
        using var written = PremultipliedPng.Read(path);
        Size = written.Info.Size;
        return _sprites.TrueForAll(s => s.Position.X + s.Sprite.Pixels.Width <= written.Width && s.Position.Y + s.Sprite.Pixels.Height <= written.Height && Matches(written, s.Sprite, s.Position));
    }

    private static bool Matches(SKBitmap written, Sprite sprite, SKPointI position)
    {
        for (var y = 0; y < sprite.Pixels.Height; y++)
        {
            var expected = GetRow(sprite.Pixels, default, y, sprite);
            var actual = GetRow(written, position, y, sprite);
            for (var i = 0; i < expected.Length; i++)
                if (Math.Abs(expected[i] - actual[i]) > Tolerance)
                    return false;
        }

        return true;
    }

    private static Span<byte> GetRow(SKBitmap pixels, SKPointI position, int y, Sprite sprite) =>
        pixels.GetPixelSpan().Slice((position.Y + y) * pixels.RowBytes + position.X * 4, sprite.Pixels.Width * 4);

    // Multiples of four keep all sprites aligned with the pixels of the mipmaps.
    private static SKSizeI GetPaddedSize(Sprite sprite) => new((sprite.Pixels.Width + Gap + 3) / 4 * 4, (sprite.Pixels.Height + Gap + 3) / 4 * 4);
}
