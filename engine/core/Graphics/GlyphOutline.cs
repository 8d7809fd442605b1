/*
 * Collects a glyph's outline as lines by letting HarfBuzz walk it and call back into this class.
 * Draw passes a handle to the instance together with the shared callback table; each static
 * callback turns the handle back into the instance and advances its current point. Curves are
 * split into short steps that go through LineTo like straight lines, which scales them to pixels
 * as they enter the caller's list.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine.Graphics;

/// <summary>Flattens Bézier curves: converts the outline of a glyph to short lines.</summary>
/// <param name="scale">The number of pixels per font unit.</param>
internal sealed unsafe partial class GlyphOutline(float scale, List<(Vector2 From, Vector2 To)> lines)
{
    // HarfBuzz can return outlines, but its .NET package does not offer this.
    private const string Library = "libHarfBuzzSharp";

    /// <summary>
    /// One table can serve all instances because the callbacks are static and find their instance
    /// through the handle given to each draw call.
    /// </summary>
    private static readonly nint DrawFunctions = CreateDrawFunctions();

    /// <summary>
    /// Kept in font units, unlike the collected lines, so that it can be compared and combined with
    /// incoming points before scaling.
    /// </summary>
    private Vector2 _at;

    public void Draw(nint font, uint glyph)
    {
        // Native code cannot hold a managed reference, so it carries this handle. It is freed on
        // return, so the pointer must not be used after the draw call.
        using var self = new GCHandle<GlyphOutline>(this);
        hb_font_draw_glyph(font, glyph, DrawFunctions, GCHandle<GlyphOutline>.ToIntPtr(self));
    }

    /// <summary>
    /// Sets the callbacks for the parts of an outline. Quadratic curves arrive as cubic ones, and the end of a contour arrives as a
    /// line.
    /// </summary>
    private static nint CreateDrawFunctions()
    {
        var pen = hb_draw_funcs_create();
        hb_draw_funcs_set_move_to_func(pen, &Move, 0, 0);
        hb_draw_funcs_set_line_to_func(pen, &Line, 0, 0);
        hb_draw_funcs_set_cubic_to_func(pen, &Curve, 0, 0);
        return pen;
    }

    /// <summary>
    /// Adds no line, so separate contours stay unconnected.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Move(nint pen, nint outline, nint state, float x, float y, nint data) => Of(outline)._at = new Vector2(x, y);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Line(nint pen, nint outline, nint state, float x, float y, nint data) => Of(outline).LineTo(new Vector2(x, y));

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Curve(nint pen, nint outline, nint state, float x1, float y1, float x2, float y2, float x, float y, nint data) =>
        Of(outline).CurveTo(new Vector2(x1, y1), new Vector2(x2, y2), new Vector2(x, y));

    private static GlyphOutline Of(nint handle) => GCHandle<GlyphOutline>.FromIntPtr(handle).Target;

    private void CurveTo(Vector2 b, Vector2 c, Vector2 d)
    {
        var a = _at;
        // Both lengths are 0 for evenly spaced points on a straight line and grow with the bend.
        // With a length of 100 units and a scale of 0.03, bend is 9, and 3 * 1.2 = 3.6 rounds up
        // to 4 steps.
        var bend = 3 * scale * Math.Max((a - 2 * b + c).Length(), (b - 2 * c + d).Length());
        var steps = Math.Clamp((int)MathF.Ceiling(MathF.Sqrt(bend) * 1.2f), 1, 12);
        for (var i = 1; i <= steps; i++)
        {
            var t = (float)i / steps;
            var (ab, bc, cd) = (Vector2.Lerp(a, b, t), Vector2.Lerp(b, c, t), Vector2.Lerp(c, d, t));
            LineTo(Vector2.Lerp(Vector2.Lerp(ab, bc, t), Vector2.Lerp(bc, cd, t), t));
        }
    }

    private void LineTo(Vector2 point)
    {
        if (point == _at)
            return;
        lines.Add((_at * scale, point * scale));
        _at = point;
    }

    [LibraryImport(Library)]
    private static partial nint hb_draw_funcs_create();

    [LibraryImport(Library)]
    private static partial void hb_draw_funcs_set_move_to_func(nint pen, delegate* unmanaged[Cdecl]<nint, nint, nint, float, float, nint, void> draw, nint data, nint destroy);

    [LibraryImport(Library)]
    private static partial void hb_draw_funcs_set_line_to_func(nint pen, delegate* unmanaged[Cdecl]<nint, nint, nint, float, float, nint, void> draw, nint data, nint destroy);

    [LibraryImport(Library)]
    private static partial void hb_draw_funcs_set_cubic_to_func(nint pen, delegate* unmanaged[Cdecl]<nint, nint, nint, float, float, float, float, float, float, nint, void> draw, nint data, nint destroy);

    [LibraryImport(Library)]
    private static partial void hb_font_draw_glyph(nint font, uint glyph, nint pen, nint outline);
}
