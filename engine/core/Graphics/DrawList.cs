using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Graphics;

/// <summary>A corner of a quad, in the format of the graphics card. Positions are in pixels from the bottom left.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex
{
    public Vector3 Position;
    public uint Color;
    public Vector2 Texture;
}

/// <summary>Consecutive quads with the same texture page, which are drawn in one call.</summary>
public readonly record struct DrawBatch(TexturePage Page, int FirstQuad, int QuadCount);

/// <summary>
/// Sprite batching: collects the quads of an image and groups them so that few draw calls are needed. Packed colours have premultiplied
/// alpha. Those with an alpha of 0 are added to what is behind them.
/// </summary>
public sealed class DrawList
{
    // The width and height in pixels of the cells into which the image is divided. For each cell, the last batch drawn there is stored.
    private const int CellSize = 16;

    private readonly List<DrawBatch> _batches = [];
    private Vertex[] _added = new Vertex[4096];
    private Vertex[] _sorted = new Vertex[4096];
    private int[] _batchOf = new int[1024];
    private int[] _topBatches = [];
    private int _count;
    private int _columns;
    private int _rows;
    private bool _isSorted;

    public GlyphCache Glyphs { get; } = new();

    /// <summary>The area to which quads are clipped, unless the method that adds them ignores it.</summary>
    public Box Clip { get; set; }

    /// <summary>The area of the whole image in pixels.</summary>
    public Box Frame { get; private set; }

    public int QuadCount => _count;

    /// <summary>The corners of the quads, sorted by batch. Everything after the last quad is undefined.</summary>
    public Vertex[] Vertices
    {
        get
        {
            Sort();
            return _sorted;
        }
    }

    public ReadOnlySpan<DrawBatch> Batches
    {
        get
        {
            Sort();
            return CollectionsMarshal.AsSpan(_batches);
        }
    }

    /// <summary>Starts a new image of the given size in pixels.</summary>
    public void Begin(Vector2 size)
    {
        Frame = Clip = new Box(Vector2.Zero, size);
        _batches.Clear();
        _count = 0;
        _isSorted = false;
        (_columns, _rows) = ((int)size.X / CellSize + 1, (int)size.Y / CellSize + 1);
        if (_topBatches.Length < _columns * _rows)
            _topBatches = new int[_columns * _rows];
        Array.Fill(_topBatches, -1);
    }

    /// <summary>Converts a colour to the format of the vertices, multiplied by its opacity.</summary>
    public static uint Pack(in Color color, float opacity = 1)
    {
        var alpha = Math.Clamp(color.A * opacity, 0, 1);
        var parts = Vector4.Clamp(new Vector4(color.R, color.G, color.B, 1), Vector4.Zero, Vector4.One) * (alpha * 255) + new Vector4(0.5f);
        return (uint)parts.X | (uint)parts.Y << 8 | (uint)parts.Z << 16 | (uint)parts.W << 24;
    }

    /// <summary>Adds an axis-aligned rectangle that shows part of a page, given by its top-left and bottom-right corners.</summary>
    public void Add(TexturePage page, in Box area, in Box part, uint color)
    {
        if (color == 0 || !area.Overlaps(Clip))
            return;
        var (min, max, from, to) = (area.Min, area.Max, part.Min, part.Max);
        if (min.X < Clip.Min.X || min.Y < Clip.Min.Y || max.X > Clip.Max.X || max.Y > Clip.Max.Y)
        {
            var scale = (to - from) / (max - min);
            var (low, high) = (Vector2.Max(Clip.Min - min, Vector2.Zero), Vector2.Max(max - Clip.Max, Vector2.Zero));
            (min, max) = (min + low, max - high);
            from += new Vector2(low.X, high.Y) * scale;
            to -= new Vector2(high.X, low.Y) * scale;
        }
        var corners = Reserve(page, new Box(min, max));
        corners[0] = new Vertex { Position = new Vector3(min.X, max.Y, 0), Color = color, Texture = from };
        corners[1] = new Vertex { Position = new Vector3(max, 0), Color = color, Texture = new Vector2(to.X, from.Y) };
        corners[2] = new Vertex { Position = new Vector3(min, 0), Color = color, Texture = new Vector2(from.X, to.Y) };
        corners[3] = new Vertex { Position = new Vector3(max.X, min.Y, 0), Color = color, Texture = to };
    }

    /// <summary>Adds an axis-aligned rectangle in a single colour.</summary>
    public void Fill(in Box area, uint color) => Add(Glyphs.Page, area, Glyphs.White, color);

    /// <summary>Adds a quad with a colour gradient. The corners are given row by row. Ignores <see cref="Clip"/>.</summary>
    public void Add(ReadOnlySpan<Vector2> corners, ReadOnlySpan<uint> colors)
    {
        var white = Glyphs.White.Min;
        Add(Glyphs.Page, corners, [white, white, white, white], colors);
    }

    /// <summary>
    /// Adds a quad with texture coordinates and a colour for each corner. The corners are given row by row. Ignores
    /// <see cref="Clip"/>.
    /// </summary>
    public void Add(TexturePage page, ReadOnlySpan<Vector2> corners, ReadOnlySpan<Vector2> parts, ReadOnlySpan<uint> colors)
    {
        var (low, high) = (corners[0], corners[0]);
        foreach (var corner in corners)
            (low, high) = (Vector2.Min(low, corner), Vector2.Max(high, corner));
        if (!new Box(low, high).Overlaps(Frame))
            return;
        var quad = Reserve(page, new Box(low, high));
        for (var i = 0; i < 4; i++)
            quad[i] = new Vertex { Position = new Vector3(corners[i], 0), Color = colors[i], Texture = parts[i] };
    }

    /// <summary>
    /// Adds an axis-aligned rectangle that shows a part of a page with a colour gradient. The colours of the corners are given row by
    /// row. Ignores <see cref="Clip"/>.
    /// </summary>
    public void Add(TexturePage page, in Box area, in Box part, ReadOnlySpan<uint> colors)
    {
        if (!area.Overlaps(Frame) || !colors.ContainsAnyExcept(0u))
            return;
        var corners = Reserve(page, area);
        corners[0] = new Vertex { Position = new Vector3(area.Min.X, area.Max.Y, 0), Color = colors[0], Texture = part.Min };
        corners[1] = new Vertex { Position = new Vector3(area.Max, 0), Color = colors[1], Texture = new Vector2(part.Max.X, part.Min.Y) };
        corners[2] = new Vertex { Position = new Vector3(area.Min, 0), Color = colors[2], Texture = new Vector2(part.Min.X, part.Max.Y) };
        corners[3] = new Vertex { Position = new Vector3(area.Max.X, area.Min.Y, 0), Color = colors[3], Texture = part.Max };
    }

    /// <summary>Adds a convex polygon with up to eight corners and their texture coordinates.</summary>
    public void Add(TexturePage page, ReadOnlySpan<Vector2> corners, ReadOnlySpan<Vector2> parts, uint color)
    {
        Span<(Vector2 Position, Vector2 Texture)> shape = stackalloc (Vector2, Vector2)[16];
        Span<(Vector2 Position, Vector2 Texture)> clipped = stackalloc (Vector2, Vector2)[16];
        var (low, high) = (corners[0], corners[0]);
        for (var i = 0; i < corners.Length; i++)
        {
            shape[i] = (corners[i], parts[i]);
            (low, high) = (Vector2.Min(low, corners[i]), Vector2.Max(high, corners[i]));
        }
        var count = corners.Length;
        if (color == 0 || !new Box(low, high).Overlaps(Clip))
            return;
        var bounds = new Box(low, high).Intersect(Clip);
        if (low.X < Clip.Min.X)
            count = ClipPolygon(ref shape, ref clipped, count, Vector2.UnitX, Clip.Min.X);
        if (low.Y < Clip.Min.Y)
            count = ClipPolygon(ref shape, ref clipped, count, Vector2.UnitY, Clip.Min.Y);
        if (high.X > Clip.Max.X)
            count = ClipPolygon(ref shape, ref clipped, count, -Vector2.UnitX, -Clip.Max.X);
        if (high.Y > Clip.Max.Y)
            count = ClipPolygon(ref shape, ref clipped, count, -Vector2.UnitY, -Clip.Max.Y);
        // A fan of quads around the first corner. The last quad may be a triangle.
        for (var i = 1; i < count - 1; i += 2)
        {
            var quad = Reserve(page, bounds);
            for (var corner = 0; corner < 4; corner++)
            {
                var (position, part) = shape[corner == 0 ? 0 : Math.Min(i + corner - 1, count - 1)];
                // The corners of a polygon are in order around its edge, but those of a quad are row by row.
                quad[corner < 2 ? corner : 5 - corner] = new Vertex { Position = new Vector3(position, 0), Color = color, Texture = part };
            }
        }
    }

    /// <summary>Sutherland-Hodgman clipping: keeps the part of a polygon on one side of a line.</summary>
    private static int ClipPolygon(
        ref Span<(Vector2 Position, Vector2 Texture)> shape, ref Span<(Vector2 Position, Vector2 Texture)> result, int count, Vector2 normal, float edge)
    {
        var kept = 0;
        for (var i = 0; i < count; i++)
        {
            var (from, to) = (shape[i], shape[(i + 1) % count]);
            var (a, b) = (Vector2.Dot(from.Position, normal) - edge, Vector2.Dot(to.Position, normal) - edge);
            if (a >= 0)
                result[kept++] = from;
            if (a < 0 != b < 0)
                result[kept++] = (Vector2.Lerp(from.Position, to.Position, a / (a - b)), Vector2.Lerp(from.Texture, to.Texture, a / (a - b)));
        }
        var previous = shape;
        shape = result;
        result = previous;
        return kept;
    }

    private Span<Vertex> Reserve(TexturePage page, in Box bounds)
    {
        if (_count == _batchOf.Length)
        {
            Array.Resize(ref _batchOf, _count * 2);
            Array.Resize(ref _added, _count * 8);
        }
        var batch = FindBatch(page, bounds);
        _batchOf[_count] = batch;
        ref var counted = ref CollectionsMarshal.AsSpan(_batches)[batch];
        counted = counted with { QuadCount = counted.QuadCount + 1 };
        return _added.AsSpan(4 * _count++, 4);
    }

    /// <summary>
    /// Returns the first batch of the page that draws the quad on top of everything that is already there. Adds a batch if there is none.
    /// </summary>
    private int FindBatch(TexturePage page, in Box bounds)
    {
        var (left, right) = (Math.Max((int)bounds.Min.X / CellSize, 0), Math.Min((int)bounds.Max.X / CellSize, _columns - 1));
        var (bottom, top) = (Math.Max((int)bounds.Min.Y / CellSize, 0), Math.Min((int)bounds.Max.Y / CellSize, _rows - 1));
        var below = -1;
        for (var row = bottom; row <= top; row++)
        {
            foreach (var batch in _topBatches.AsSpan(row * _columns + left, right - left + 1))
                below = Math.Max(below, batch);
        }
        var chosen = Math.Max(below, 0);
        while (chosen < _batches.Count && _batches[chosen].Page != page)
            chosen++;
        if (chosen == _batches.Count)
            _batches.Add(new DrawBatch(page, 0, 0));
        for (var row = bottom; row <= top; row++)
            _topBatches.AsSpan(row * _columns + left, right - left + 1).Fill(chosen);
        return chosen;
    }

    /// <summary>Counting sort: groups the quads by batch without changing the order within a batch.</summary>
    private void Sort()
    {
        if (_isSorted)
            return;
        _isSorted = true;
        if (_sorted.Length < _added.Length)
            _sorted = new Vertex[_added.Length];
        var batches = CollectionsMarshal.AsSpan(_batches);
        var first = 0;
        foreach (ref var batch in batches)
        {
            batch = batch with { FirstQuad = first };
            first += batch.QuadCount;
        }
        Span<int> next = batches.Length <= 1024 ? stackalloc int[batches.Length] : new int[batches.Length];
        for (var i = 0; i < batches.Length; i++)
            next[i] = batches[i].FirstQuad;
        for (var i = 0; i < _count; i++)
            _added.AsSpan(4 * i, 4).CopyTo(_sorted.AsSpan(4 * next[_batchOf[i]]++, 4));
    }
}
