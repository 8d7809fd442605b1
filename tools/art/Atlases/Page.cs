using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>A page of an atlas while sprites are placed on it.</summary>
/// <param name="size">Its width and height; a sprite that is larger makes a page as large as itself.</param>
internal sealed class Page(string path, int size)
{
    /// <summary>
    /// Mip maps: pages are also shown at a quarter of their size, where four pixels are one, so that much stays clear
    /// between sprites.
    /// </summary>
    private const int Gap = 4;

    /// <summary>What another machine may draw differently. It is not seen, and no reason to write a page again.</summary>
    private const int Tolerance = 3;

    private readonly List<(Sprite Sprite, SKPointI Place)> _sprites = [];
    private Skyline _skyline = new(size + Gap, size + Gap);

    public string Name => Path.GetFileName(path);

    /// <summary>How large its file is, once it was written.</summary>
    public SKSizeI Size { get; private set; }

    public bool IsEmpty => _sprites.Count == 0;

    /// <summary>Leaves a sprite where it was.</summary>
    public void Keep(Sprite sprite, SKPointI place)
    {
        _skyline.Take(place, Room(sprite));
        _sprites.Add((sprite, place));
    }

    public bool TryAdd(Sprite sprite, out SKPointI place)
    {
        var room = Room(sprite);
        if (IsEmpty)
            _skyline = new Skyline(Math.Max(size + Gap, room.Width), Math.Max(size + Gap, room.Height));
        if (!_skyline.TryPlace(room, out place))
            return false;
        _sprites.Add((sprite, place));
        return true;
    }

    /// <summary>Writes the page unless its file already shows all of its sprites.</summary>
    public bool Write(bool fewColours)
    {
        if (IsCurrent())
            return false;
        Size = new SKSizeI(_skyline.Used.Width - Gap, _skyline.Used.Height - Gap);
        using var pixels = Sprite.NewBitmap(Size.Width, Size.Height);
        pixels.Erase(SKColors.Transparent);
        foreach (var (sprite, place) in _sprites)
        {
            for (var y = 0; y < sprite.Pixels.Height; y++)
                Row(sprite.Pixels, default, y, sprite).CopyTo(Row(pixels, place, y, sprite));
        }

        if (fewColours)
            IndexedPng.Write(pixels, path);
        else
            PlainPng.Write(pixels, path);
        return true;
    }

    private bool IsCurrent()
    {
        if (!File.Exists(path))
            return false;
        using var written = PlainPng.Read(path);
        Size = written.Info.Size;
        return _sprites.TrueForAll(s => s.Place.X + s.Sprite.Pixels.Width <= written.Width && s.Place.Y + s.Sprite.Pixels.Height <= written.Height && Shows(written, s.Sprite, s.Place));
    }

    private static bool Shows(SKBitmap written, Sprite sprite, SKPointI place)
    {
        for (var y = 0; y < sprite.Pixels.Height; y++)
        {
            var wanted = Row(sprite.Pixels, default, y, sprite);
            var found = Row(written, place, y, sprite);
            for (var i = 0; i < wanted.Length; i++)
                if (Math.Abs(wanted[i] - found[i]) > Tolerance)
                    return false;
        }

        return true;
    }

    private static Span<byte> Row(SKBitmap pixels, SKPointI place, int y, Sprite sprite) =>
        pixels.GetPixelSpan().Slice((place.Y + y) * pixels.RowBytes + place.X * 4, sprite.Pixels.Width * 4);

    // Whole fours keep every sprite on the grid of the smaller sizes.
    private static SKSizeI Room(Sprite sprite) => new((sprite.Pixels.Width + Gap + 3) / 4 * 4, (sprite.Pixels.Height + Gap + 3) / 4 * 4);
}
