using System.Numerics;

namespace Engine.Graphics;

/// <summary>A letter drawn at one size: where it lies on the page and how it stands to its foot, in pixels.</summary>
public readonly record struct GlyphMask(int X, int Y, int Width, int Height, Vector2 Corner);

/// <summary>Draws each letter once for each size and border it is shown with, side by side on one page.</summary>
public sealed class GlyphCache
{
    private const int Gap = 1;
    private const int Steps = 4;

    private readonly Dictionary<Key, GlyphMask> _masks = [];
    private readonly GlyphPainter _painter = new();
    private int _x;
    private int _y;
    private int _rowHeight;

    public GlyphCache(int pageSize = 2048)
    {
        Page = new MaskPage(pageSize);
        White = new Box(new Vector2(2f / pageSize), new Vector2(2f / pageSize));
        Clear();
    }

    public MaskPage Page { get; }

    /// <summary>A white part of the page, with which plain areas are drawn.</summary>
    public Box White { get; }

    /// <summary>The mask of a letter; sizes are in pixels and taken to the next quarter.</summary>
    public GlyphMask Get(Font font, ushort glyph, float size, float border = 0, float drop = 0)
    {
        var key = new Key(font, glyph, Quarters(size), Quarters(border), Quarters(drop));
        if (_masks.TryGetValue(key, out var mask))
            return mask;
        _painter.Paint(font, glyph, (float)key.Size / Steps, (float)key.Border / Steps, (float)key.Drop / Steps);
        var (width, height) = (_painter.Width, _painter.Height);
        if (!TryPlace(width, height))
        {
            Clear();
            if (!TryPlace(width, height))
                (width, height) = (0, 0);
        }
        mask = new GlyphMask(_x, _y, width, height, _painter.Corner);
        if (width > 0)
        {
            _painter.CopyTo(Page.Pixels.AsSpan(_y * Page.Width + _x), Page.Width);
            Page.Touch(_y, _y + height);
            _x += width + Gap;
        }
        _masks.Add(key, mask);
        return mask;
    }

    /// <summary>Forgets all letters; call it when the size of the window has changed.</summary>
    public void Clear()
    {
        _masks.Clear();
        Array.Clear(Page.Pixels);
        Page.Touch(0, Page.Height);
        // The first corner stays white.
        for (var y = 0; y < 4; y++)
            Page.Pixels.AsSpan(y * Page.Width, 4).Fill(255);
        (_x, _y, _rowHeight) = (4 + Gap, 0, 4);
    }

    private static ushort Quarters(float pixels) => (ushort)MathF.Round(pixels * Steps);

    private bool TryPlace(int width, int height)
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
