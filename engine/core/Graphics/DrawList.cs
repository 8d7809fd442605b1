using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Graphics;

/// <summary>One corner of a drawn quad, laid out as the graphics card reads it; pixels count from the bottom left.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex
{
    public Vector3 Position;
    public uint Color;
    public Vector2 Texture;
}

/// <summary>Neighbouring quads that share a page and are drawn in one call.</summary>
public readonly record struct DrawRun(TexturePage Page, int FirstQuad, int QuadCount);

/// <summary>
/// Everything that one picture shows, as quads in drawing order. It is filled anew for every picture and keeps its
/// memory. Colours are premultiplied, so an opacity of 0 adds light.
/// </summary>
public sealed class DrawList
{
    private readonly List<DrawRun> _runs = [];
    private Vertex[] _vertices = new Vertex[4096];
    private int _count;
    private int _runStart;
    private TexturePage? _page;

    public GlyphCache Glyphs { get; } = new();

    /// <summary>Where the quads that follow may be seen.</summary>
    public Box Clip { get; set; } = Box.Everywhere;

    public ReadOnlySpan<Vertex> Vertices => _vertices.AsSpan(0, _count);

    public int QuadCount => _count / 4;

    /// <summary>The quads in as few runs as their order allows.</summary>
    public ReadOnlySpan<DrawRun> Runs
    {
        get
        {
            EndRun();
            return CollectionsMarshal.AsSpan(_runs);
        }
    }

    /// <summary>The array that <see cref="Vertices"/> is the beginning of.</summary>
    public Vertex[] Buffer => _vertices;

    public void Clear()
    {
        _runs.Clear();
        (_count, _runStart, _page) = (0, 0, null);
        Clip = Box.Everywhere;
    }

    /// <summary>Packs a colour for the quads, multiplied with its opacity.</summary>
    public static uint Pack(in Color color, float opacity = 1)
    {
        var alpha = Math.Clamp(color.A * opacity, 0, 1);
        var parts = Vector4.Clamp(new Vector4(color.R, color.G, color.B, 1), Vector4.Zero, Vector4.One) * (alpha * 255) + new Vector4(0.5f);
        return (uint)parts.X | (uint)parts.Y << 8 | (uint)parts.Z << 16 | (uint)parts.W << 24;
    }

    /// <summary>Adds an upright rectangle that shows a part of a page; the part's first corner is its top left.</summary>
    public void Add(TexturePage page, in Box place, in Box part, uint color)
    {
        if (!place.Overlaps(Clip))
            return;
        var (min, max, from, to) = (place.Min, place.Max, part.Min, part.Max);
        if (min.X < Clip.Min.X || min.Y < Clip.Min.Y || max.X > Clip.Max.X || max.Y > Clip.Max.Y)
        {
            var scale = (to - from) / (max - min);
            var (low, high) = (Vector2.Max(Clip.Min - min, Vector2.Zero), Vector2.Max(max - Clip.Max, Vector2.Zero));
            (min, max) = (min + low, max - high);
            from += new Vector2(low.X, high.Y) * scale;
            to -= new Vector2(high.X, low.Y) * scale;
        }
        var corners = Reserve(page);
        corners[0] = new Vertex { Position = new Vector3(min.X, max.Y, 0), Color = color, Texture = from };
        corners[1] = new Vertex { Position = new Vector3(max, 0), Color = color, Texture = new Vector2(to.X, from.Y) };
        corners[2] = new Vertex { Position = new Vector3(max.X, min.Y, 0), Color = color, Texture = to };
        corners[3] = new Vertex { Position = new Vector3(min, 0), Color = color, Texture = new Vector2(from.X, to.Y) };
    }

    /// <summary>Adds a convex shape of at most eight corners, each with its place on the page.</summary>
    public void Add(TexturePage page, ReadOnlySpan<Vector2> corners, ReadOnlySpan<Vector2> parts, uint color)
    {
        Span<(Vector2 Place, Vector2 Part)> shape = stackalloc (Vector2, Vector2)[16];
        Span<(Vector2 Place, Vector2 Part)> cut = stackalloc (Vector2, Vector2)[16];
        var (low, high) = (corners[0], corners[0]);
        for (var i = 0; i < corners.Length; i++)
        {
            shape[i] = (corners[i], parts[i]);
            (low, high) = (Vector2.Min(low, corners[i]), Vector2.Max(high, corners[i]));
        }
        var count = corners.Length;
        if (!new Box(low, high).Overlaps(Clip))
            return;
        if (low.X < Clip.Min.X)
            count = Cut(ref shape, ref cut, count, Vector2.UnitX, Clip.Min.X);
        if (low.Y < Clip.Min.Y)
            count = Cut(ref shape, ref cut, count, Vector2.UnitY, Clip.Min.Y);
        if (high.X > Clip.Max.X)
            count = Cut(ref shape, ref cut, count, -Vector2.UnitX, -Clip.Max.X);
        if (high.Y > Clip.Max.Y)
            count = Cut(ref shape, ref cut, count, -Vector2.UnitY, -Clip.Max.Y);
        // A fan of quads around the first corner; the last one may end in a triangle.
        for (var i = 1; i < count - 1; i += 2)
        {
            var quad = Reserve(page);
            for (var corner = 0; corner < 4; corner++)
            {
                var (place, part) = shape[corner == 0 ? 0 : Math.Min(i + corner - 1, count - 1)];
                quad[corner] = new Vertex { Position = new Vector3(place, 0), Color = color, Texture = part };
            }
        }
    }

    /// <summary>Keeps the part of a shape that lies beyond a line.</summary>
    private static int Cut(ref Span<(Vector2 Place, Vector2 Part)> shape, ref Span<(Vector2 Place, Vector2 Part)> result, int count, Vector2 normal, float edge)
    {
        var kept = 0;
        for (var i = 0; i < count; i++)
        {
            var (from, to) = (shape[i], shape[(i + 1) % count]);
            var (a, b) = (Vector2.Dot(from.Place, normal) - edge, Vector2.Dot(to.Place, normal) - edge);
            if (a >= 0)
                result[kept++] = from;
            if (a < 0 != b < 0)
                result[kept++] = (Vector2.Lerp(from.Place, to.Place, a / (a - b)), Vector2.Lerp(from.Part, to.Part, a / (a - b)));
        }
        var former = shape;
        shape = result;
        result = former;
        return kept;
    }

    private Span<Vertex> Reserve(TexturePage page)
    {
        if (page != _page)
        {
            EndRun();
            _page = page;
        }
        if (_count + 4 > _vertices.Length)
            Array.Resize(ref _vertices, _vertices.Length * 2);
        _count += 4;
        return _vertices.AsSpan(_count - 4, 4);
    }

    private void EndRun()
    {
        if (_page != null && _count > _runStart)
            _runs.Add(new DrawRun(_page, _runStart / 4, (_count - _runStart) / 4));
        _runStart = _count;
    }
}
