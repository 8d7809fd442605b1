using System.Numerics;

namespace Engine.Graphics;

/// <summary>Draws in the coordinates of an object.</summary>
/// <param name="isAdditive">Whether colours are added to what is behind them, like light.</param>
public readonly struct Pen(DrawList drawList, Matrix3x2 transform, float opacity, float baseScale, bool isAdditive = false)
{
    private readonly bool _isUpright = transform.M12 == 0 && transform.M21 == 0 && transform.M11 > 0 && transform.M22 > 0;

    public DrawList List => drawList;

    public Matrix3x2 Transform => transform;

    public float Opacity => opacity;

    /// <summary>The number of pixels per unit, without the effect of animations.</summary>
    public float BaseScale => baseScale;

    /// <summary>Whether the object is neither rotated nor mirrored.</summary>
    public bool IsUpright => _isUpright;

    /// <summary>Converts a colour to the format of the vertices.</summary>
    public uint Pack(in Color color) => isAdditive ? DrawList.Pack(color, opacity) & 0xFFFFFF : DrawList.Pack(color, opacity);

    /// <summary>Draws part of a page into a box. The part is given by its top-left and bottom-right corners.</summary>
    public void Add(TexturePage page, in Box area, in Box part, in Color color)
    {
        var packed = Pack(color);
        if (_isUpright)
        {
            drawList.Add(page, new Box(Vector2.Transform(area.Min, transform), Vector2.Transform(area.Max, transform)), part, packed);
            return;
        }
        ReadOnlySpan<Vector2> corners = [new(area.Min.X, area.Max.Y), area.Max, new(area.Max.X, area.Min.Y), area.Min];
        ReadOnlySpan<Vector2> parts = [part.Min, new(part.Max.X, part.Min.Y), part.Max, new(part.Min.X, part.Max.Y)];
        Add(page, corners, parts, packed);
    }

    /// <summary>Draws a convex polygon with up to eight corners.</summary>
    public void Add(TexturePage page, ReadOnlySpan<Vector2> corners, ReadOnlySpan<Vector2> parts, uint color)
    {
        Span<Vector2> places = stackalloc Vector2[corners.Length];
        for (var i = 0; i < corners.Length; i++)
            places[i] = Vector2.Transform(corners[i], transform);
        drawList.Add(page, places, parts, color);
    }

    /// <summary>
    /// Anti-aliasing: fades out an edge within one pixel, unless one of its ends is clipped. Edges that are not horizontal or vertical
    /// would otherwise look jagged.
    /// </summary>
    /// <param name="outwards">The direction in which the edge fades.</param>
    public void FadeEdge(TexturePage page, Vector2 from, Vector2 to, Vector2 outwards, Vector2 partFrom, Vector2 partTo, in Color color)
    {
        var (start, end) = (Vector2.Transform(from, transform), Vector2.Transform(to, transform));
        var away = Vector2.Normalize(Vector2.TransformNormal(outwards, transform));
        if (!drawList.Clip.Contains(start) || !drawList.Clip.Contains(end))
            return;
        var packed = Pack(color);
        drawList.Add(page, [start + away, end + away, start, end], [partFrom, partTo, partFrom, partTo], [0, 0, packed, packed]);
    }

    /// <summary>Draws a box in a single colour.</summary>
    public void Fill(in Box area, in Color color) => Add(drawList.Glyphs.Page, area, drawList.Glyphs.White, color);
}
