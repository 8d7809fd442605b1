using System.Buffers.Binary;
using System.Numerics;

namespace Engine.Graphics;

/// <summary>
/// A typeface read from a TrueType file: widths, kerning and outlines. All lengths are parts of the letter size,
/// so that text is measured the same with and without a window.
/// </summary>
public sealed class Font
{
    /// <summary>How far the line's top lies above the letters' foot; the line is one letter size high.</summary>
    public const float Ascent = 0.84f;

    private readonly byte[] _data;
    private readonly float _unit;
    private readonly int _outlines;
    private readonly int _places;
    private readonly int _glyphCount;
    private readonly Dictionary<int, ushort> _glyphs = [];
    private readonly float[] _advances;
    private readonly KerningTable? _kerning;

    public Font(string name, byte[] data)
    {
        Name = name;
        _data = data;
        var tables = new Dictionary<string, int>();
        for (var i = 0; i < U16(4); i++)
            tables.Add(System.Text.Encoding.ASCII.GetString(data, 12 + 16 * i, 4), (int)U32(12 + 16 * i + 8));
        _unit = 1f / U16(tables["head"] + 18);
        if (U16(tables["head"] + 50) != 1)
            throw new NotSupportedException($"Font '{name}' has short glyph offsets; build it with long ones.");
        _outlines = tables["glyf"];
        _places = tables["loca"];
        _glyphCount = U16(tables["maxp"] + 4);
        _advances = ReadAdvances(tables["hmtx"], U16(tables["hhea"] + 34));
        ReadCharacters(tables["cmap"]);
        if (tables.TryGetValue("GPOS", out var positions))
            _kerning = new KerningTable(data, positions, _glyphCount, _unit);
    }

    public string Name { get; }

    /// <summary>The drawing for a character, or the font's sign for missing ones.</summary>
    public ushort Glyph(int character) => _glyphs.GetValueOrDefault(character);

    public float Advance(ushort glyph) => _advances[glyph];

    /// <summary>How much closer or further two neighbours stand than their widths say.</summary>
    public float Kerning(ushort left, ushort right) => _kerning?.Between(left, right) ?? 0;

    /// <summary>Appends the glyph's contours as short lines, y upwards, fine enough for a letter size in pixels.</summary>
    public void CollectOutline(ushort glyph, float size, List<(Vector2 From, Vector2 To)> lines)
    {
        var at = _outlines + (int)U32(_places + 4 * glyph);
        if (at == _outlines + (int)U32(_places + 4 * glyph + 4))
            return;
        var contours = (short)U16(at);
        if (contours < 0)
            throw new NotSupportedException($"Font '{Name}' builds glyph {glyph} from others; give it an outline of its own.");
        var ends = at + 10;
        var count = U16(ends + 2 * (contours - 1)) + 1;
        Span<byte> flags = stackalloc byte[count];
        Span<short> x = stackalloc short[count];
        Span<short> y = stackalloc short[count];
        var next = ReadFlags(ends + 2 * contours + 2 + U16(ends + 2 * contours), flags);
        next = ReadCoordinates(next, flags, x, 2, 16);
        ReadCoordinates(next, flags, y, 4, 32);
        Span<Vector2> points = stackalloc Vector2[count];
        for (var i = 0; i < count; i++)
            points[i] = new Vector2(x[i], y[i]);
        var first = 0;
        for (var i = 0; i < contours; i++)
        {
            var last = U16(ends + 2 * i);
            CollectContour(flags[first..(last + 1)], points[first..(last + 1)], _unit * size, lines);
            first = last + 1;
        }
    }

    private static void CollectContour(ReadOnlySpan<byte> flags, ReadOnlySpan<Vector2> points, float scale, List<(Vector2, Vector2)> lines)
    {
        var count = points.Length;
        var start = 0;
        while (start < count && (flags[start] & 1) == 0)
            start++;
        // Between two control points lies an implied point on the curve.
        var pen = start < count ? points[start] : (points[0] + points[count - 1]) / 2;
        var at = pen * scale;
        Vector2? control = null;
        for (var i = 1; i <= count; i++)
        {
            var index = (start + i) % count;
            var point = points[index];
            if ((flags[index] & 1) != 0)
            {
                Curve(control, point);
                control = null;
            }
            else
            {
                if (control is { } former)
                    Curve(former, (former + point) / 2);
                control = point;
            }
        }
        if (control != null)
            Curve(control, pen);

        void Curve(Vector2? bend, Vector2 end)
        {
            var (from, to) = (at, end * scale);
            var middle = bend is { } b ? b * scale : (from + to) / 2;
            var steps = bend == null ? 1 : Math.Clamp((int)MathF.Ceiling(MathF.Sqrt((from - 2 * middle + to).Length()) * 1.2f), 1, 12);
            for (var i = 1; i <= steps; i++)
            {
                var t = (float)i / steps;
                var point = Vector2.Lerp(Vector2.Lerp(from, middle, t), Vector2.Lerp(middle, to, t), t);
                lines.Add((at, point));
                at = point;
            }
        }
    }

    private int ReadFlags(int at, Span<byte> flags)
    {
        for (var i = 0; i < flags.Length; i++)
        {
            var flag = flags[i] = _data[at++];
            if ((flag & 8) == 0)
                continue;
            for (var repeats = _data[at++]; repeats > 0; repeats--)
                flags[++i] = flag;
        }
        return at;
    }

    private int ReadCoordinates(int at, ReadOnlySpan<byte> flags, Span<short> values, int isByte, int isSameOrPositive)
    {
        var value = 0;
        for (var i = 0; i < flags.Length; i++)
        {
            if ((flags[i] & isByte) != 0)
                value += (flags[i] & isSameOrPositive) != 0 ? _data[at++] : -_data[at++];
            else if ((flags[i] & isSameOrPositive) == 0)
            {
                value += (short)U16(at);
                at += 2;
            }
            values[i] = (short)value;
        }
        return at;
    }

    private float[] ReadAdvances(int at, int count)
    {
        var advances = new float[_glyphCount];
        for (var i = 0; i < _glyphCount; i++)
            advances[i] = U16(at + 4 * Math.Min(i, count - 1)) * _unit;
        return advances;
    }

    private void ReadCharacters(int at)
    {
        for (var i = 0; i < U16(at + 2); i++)
        {
            var table = at + (int)U32(at + 4 + 8 * i + 4);
            if (U16(table) != 4)
                continue;
            var width = U16(table + 6);
            for (var segment = 0; segment < width; segment += 2)
            {
                var last = U16(table + 14 + segment);
                var first = U16(table + 16 + width + segment);
                var shift = U16(table + 16 + 2 * width + segment);
                var place = table + 16 + 3 * width + segment;
                for (int character = first; character <= last && character != 0xFFFF; character++)
                {
                    var glyph = U16(place) == 0 ? character : U16(place + U16(place) + 2 * (character - first));
                    _glyphs[character] = (ushort)(glyph + shift);
                }
            }
            return;
        }
        throw new NotSupportedException($"Font '{Name}' has no table of characters that can be read.");
    }

    private int U16(int at) => BinaryPrimitives.ReadUInt16BigEndian(_data.AsSpan(at));

    private uint U32(int at) => BinaryPrimitives.ReadUInt32BigEndian(_data.AsSpan(at));
}
