using System.Numerics;

namespace Engine.Graphics;

/// <summary>Rasterises glyphs: converts their outlines to anti-aliased masks, which can be widened by a border with round corners.</summary>
internal sealed class GlyphPainter
{
    private readonly List<(Vector2 From, Vector2 To)> _lines = [];
    private float[] _coverage = [];
    private int _width;
    private int _height;

    public int Width => _width;

    public int Height => _height;

    /// <summary>The top left corner of the mask, in pixels to the right of and above the glyph's origin on the baseline.</summary>
    public Vector2 Corner { get; private set; }

    /// <summary>Draws a glyph with its border. Both are extended downwards by the drop. All lengths are in pixels.</summary>
    public void Paint(Font font, ushort glyph, float size, float border, float drop)
    {
        _lines.Clear();
        font.CollectOutline(glyph, size, _lines);
        if (_lines.Count == 0)
        {
            _width = _height = 0;
            return;
        }
        Measure(border, drop);
        Fill();
        if (border > 0)
            AddBorder(border);
        if (drop > 0)
            AddDrop(drop);
    }

    public void CopyTo(Span<byte> pixels, int stride)
    {
        for (var y = 0; y < _height; y++)
        {
            for (var x = 0; x < _width; x++)
                pixels[y * stride + x] = (byte)(Math.Min(_coverage[y * _width + x], 1) * 255 + 0.5f);
        }
    }

    private void Measure(float border, float drop)
    {
        var (low, high) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        foreach (var (from, _) in _lines)
        {
            low = Vector2.Min(low, from);
            high = Vector2.Max(high, from);
        }
        var left = MathF.Floor(low.X - border) - 1;
        var top = MathF.Ceiling(high.Y + border) + 1;
        _width = (int)(MathF.Ceiling(high.X + border) + 1 - left) + 1;
        _height = (int)(top - MathF.Floor(low.Y - border - drop) + 1);
        Corner = new Vector2(left, top);
        if (_coverage.Length < _width * _height + 1)
            _coverage = new float[_width * _height + 1];
        Array.Clear(_coverage, 0, _width * _height + 1);
        for (var i = 0; i < _lines.Count; i++)
            _lines[i] = (ToMask(_lines[i].From), ToMask(_lines[i].To));

        Vector2 ToMask(Vector2 point) => new(point.X - left, top - point.Y);
    }

    /// <summary>
    /// Signed area coverage: each line of the outline adds the area on its right. The running sum along a row is then the covered
    /// fraction of each pixel.
    /// </summary>
    private void Fill()
    {
        foreach (var (from, to) in _lines)
        {
            if (from.Y == to.Y)
                continue;
            var (upper, lower, sign) = from.Y < to.Y ? (from, to, 1f) : (to, from, -1f);
            var slope = (lower.X - upper.X) / (lower.Y - upper.Y);
            for (var row = (int)upper.Y; row < lower.Y; row++)
            {
                var (y0, y1) = (Math.Max(row, upper.Y), Math.Min(row + 1, lower.Y));
                var (x0, x1) = (upper.X + (y0 - upper.Y) * slope, upper.X + (y1 - upper.Y) * slope);
                if (x0 > x1)
                    (x0, x1) = (x1, x0);
                for (var column = (int)x0; column <= x1; column++)
                {
                    var (a, b) = (Math.Max(column, x0), Math.Min(column + 1, x1));
                    var part = sign * (y1 - y0) * (x1 > x0 ? (b - a) / (x1 - x0) : 1);
                    var right = (a + b) / 2 - column;
                    _coverage[row * _width + column] += part * (1 - right);
                    _coverage[row * _width + column + 1] += part * right;
                    if (x1 <= x0)
                        break;
                }
            }
        }
        for (var y = 0; y < _height; y++)
        {
            var sum = 0f;
            for (var x = 0; x < _width; x++)
            {
                ref var coverage = ref _coverage[y * _width + x];
                sum += coverage;
                coverage = Math.Abs(sum);
            }
        }
    }

    /// <summary>Adds the border, which consists of all pixels that are close enough to the outline.</summary>
    private void AddBorder(float border)
    {
        var reach = border + 0.5f;
        foreach (var (from, to) in _lines)
        {
            var along = to - from;
            var length = Math.Max(along.LengthSquared(), 1e-9f);
            var (low, high) = (Vector2.Min(from, to) - new Vector2(reach), Vector2.Max(from, to) + new Vector2(reach));
            for (var y = Math.Max((int)low.Y, 0); y < Math.Min(high.Y, _height); y++)
            {
                for (var x = Math.Max((int)low.X, 0); x < Math.Min(high.X, _width); x++)
                {
                    var point = new Vector2(x + 0.5f, y + 0.5f) - from;
                    var nearest = along * Math.Clamp(Vector2.Dot(point, along) / length, 0, 1);
                    ref var coverage = ref _coverage[y * _width + x];
                    coverage = Math.Max(coverage, reach - Vector2.Distance(point, nearest));
                }
            }
        }
    }

    private void AddDrop(float drop)
    {
        var (whole, rest) = ((int)drop, drop - MathF.Floor(drop));
        for (var y = _height - 1; y >= 0; y--)
        {
            for (var x = 0; x < _width; x++)
            {
                ref var coverage = ref _coverage[y * _width + x];
                // The rows above still have their old values because the outer loop starts at the bottom.
                for (var up = 1; up <= whole + 1 && up <= y; up++)
                    coverage = Math.Max(coverage, _coverage[(y - up) * _width + x] * (up <= whole ? 1 : rest));
            }
        }
    }
}
