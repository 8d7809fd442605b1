using System.Numerics;

namespace Engine.Graphics;

/// <summary>A glyph that has been drawn at a certain size.</summary>
/// <param name="Page">The page that contains the glyph, or null if there is nothing to show.</param>
/// <param name="Area">The glyph's area on the page, as fractions of the page size.</param>
/// <param name="Size">The width and height in pixels.</param>
/// <param name="Corner">The top left corner, in pixels to the right of and above the glyph's origin on the baseline.</param>
public readonly record struct GlyphMask(TexturePage? Page, Box Area, Vector2 Size, Vector2 Corner);

/// <summary>A glyph atlas that stores drawn glyphs on a single page, separately for each size and border.</summary>
public sealed class GlyphCache
{
    private const int Gap = 1;
    private const int StepsPerPixel = 4;
    private const int FirstPageSize = 1024;
    private const int MaxPageSize = 4096;

    private readonly Dictionary<Key, GlyphMask> _masks = [];
    private readonly GlyphPainter _painter = new();
    private int _x;
    private int _y;
    private int _rowHeight;

    public GlyphCache() => Page = BeginPage(FirstPageSize);

    public MaskPage Page { get; private set; }

    /// <summary>A white point on the page, used to draw plain colours.</summary>
    public Box White { get; private set; }

    /// <summary>Returns the mask of a glyph. Sizes are in pixels, rounded to the nearest quarter.</summary>
    public GlyphMask Get(Font font, ushort glyph, float size, float border = 0, float drop = 0)
    {
        var key = new Key(font, glyph, ToSteps(size), ToSteps(border), ToSteps(drop));
        if (_masks.TryGetValue(key, out var mask))
            return mask;
        _painter.Paint(font, glyph, (float)key.Size / StepsPerPixel, (float)key.Border / StepsPerPixel, (float)key.Drop / StepsPerPixel);
        mask = AddMask(_painter.Width, _painter.Height);
        _masks.Add(key, mask);
        return mask;
    }

    /// <summary>Removes all glyphs. Call it when the size of the window has changed.</summary>
    public void Clear() => Page = BeginPage(FirstPageSize);

    private static ushort ToSteps(float pixels) => (ushort)MathF.Round(pixels * StepsPerPixel);

    /// <summary>Starts a new page. The old page stays unchanged because quads that use it may not have been drawn yet.</summary>
    private MaskPage BeginPage(int size)
    {
        if (Page != null)
            Page.IsRetired = true;
        _masks.Clear();
        var page = new MaskPage(size);
        for (var y = 0; y < 4; y++)
            page.Pixels.AsSpan(y * size, 4).Fill(255);
        White = new Box(new Vector2(2f / size), new Vector2(2f / size));
        (_x, _y, _rowHeight) = (4 + Gap, 0, 4);
        return page;
    }

    private GlyphMask AddMask(int width, int height)
    {
        if (width == 0 || width > MaxPageSize || height > MaxPageSize)
            return default;
        while (!FindRoom(width, height))
            Page = BeginPage(Math.Min(Page.Width * 2, MaxPageSize));
        _painter.CopyTo(Page.Pixels.AsSpan(_y * Page.Width + _x), Page.Width);
        Page.MarkChanged(_y, _y + height);
        var (corner, size) = (new Vector2(_x, _y), new Vector2(width, height));
        _x += width + Gap;
        return new GlyphMask(Page, new Box(corner / Page.Size, (corner + size) / Page.Size), size, _painter.Corner);
    }

    /// <summary>Shelf packing: glyphs are placed in rows, each as high as its tallest glyph.</summary>
    private bool FindRoom(int width, int height)
    {
        if (_x + width > Page.Width)
        {
            _x = 0;
            _y += _rowHeight + Gap;
            _rowHeight = 0;
        }
        _rowHeight = Math.Max(_rowHeight, height);
        return width <= Page.Width && _y + height <= Page.Height;
    }

    private readonly record struct Key(Font Font, ushort Glyph, ushort Size, ushort Border, ushort Drop);
}
