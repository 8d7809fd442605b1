/*
 * Turns a glyph's data in a font's glyf table into lines and quadratic curves on an Outline. Draw
 * finds the data through the loca table and branches on the contour count: DrawContours decodes
 * all points of a simple glyph before it emits them, while DrawParts calls Draw again for each
 * part of a composite glyph, with a combined matrix. The reading methods take a position and
 * return the one after their data, so they must run in the order of the data.
 */
using System.Numerics;

namespace Engine.Graphics;

/// <summary>Where a font keeps the contours of its letters.</summary>
internal interface IOutlines
{
    void Draw(ushort glyph, Outline outline);
}

/// <summary>TrueType outlines (the glyf table): quadratic Bézier curves, and letters that are put together from others.</summary>
internal sealed class TrueTypeOutlines(FontFile font) : IOutlines
{
    /// <summary>
    /// A damaged font can have a glyph that contains itself, so the recursion needs a limit. The
    /// requested glyph has depth 0; parts deeper than 6 are left out.
    /// </summary>
    private const int DeepestNesting = 6;
    private const int OnCurve = 1, XIsByte = 2, YIsByte = 4, Repeats = 8, XIsSameOrPositive = 16, YIsSameOrPositive = 32;

    private readonly int _outlines = font["glyf"];
    private readonly int _places = font["loca"];
    private readonly bool _long = font.U16(font["head"] + 50) == 1;

    public void Draw(ushort glyph, Outline outline) => Draw(glyph, outline, Matrix3x2.Identity, 0);

    private void Draw(int glyph, Outline outline, Matrix3x2 place, int depth)
    {
        // A glyph's data ends where the next one's begins. Equal positions mean that there is
        // nothing to draw, as for a space.
        var at = _outlines + Place(glyph);
        if (at == _outlines + Place(glyph + 1) || depth > DeepestNesting)
            return;
        var contours = font.S16(at);
        if (contours < 0)
            DrawParts(at + 10, outline, place, depth);
        else if (contours > 0)
            DrawContours(at + 10, contours, outline, place);
    }

    /// <summary>
    /// Long entries are byte offsets. Short entries hold half the offset, so 100 stands for byte
    /// 200.
    /// </summary>
    private int Place(int glyph) => _long ? font.S32(_places + 4 * glyph) : 2 * font.U16(_places + 2 * glyph);

    /// <summary>Draws a composite glyph: letters such as "é" consist of others.</summary>
    private void DrawParts(int at, Outline outline, Matrix3x2 place, int depth)
    {
        const int Words = 1, Offsets = 2, Scale = 8, More = 0x20, ScaleXY = 0x40, Matrix = 0x80;
        int flags;
        do
        {
            flags = font.U16(at);
            var part = font.U16(at + 2);
            var words = (flags & Words) != 0;
            var (x, y) = words ? (font.S16(at + 4), font.S16(at + 6)) : ((sbyte)font.U8(at + 4), (sbyte)font.U8(at + 5));
            at += words ? 8 : 6;
            var shape = Matrix3x2.Identity;
            // The right side is evaluated before "at" changes, so each Share still reads from the
            // old position.
            if ((flags & Scale) != 0)
                (shape.M11, shape.M22, at) = (Share(at), Share(at), at + 2);
            else if ((flags & ScaleXY) != 0)
                (shape.M11, shape.M22, at) = (Share(at), Share(at + 2), at + 4);
            else if ((flags & Matrix) != 0)
                (shape.M11, shape.M12, shape.M21, shape.M22, at) = (Share(at), Share(at + 2), Share(at + 4), Share(at + 6), at + 8);
            // Parts that are joined point to point are rare; they stay where they were drawn.
            if ((flags & Offsets) != 0)
                (shape.M31, shape.M32) = (x, y);
            // With row vectors, the left matrix applies first: the part is placed in its parent,
            // then the parent in the whole glyph.
            Draw(part, outline, shape * place, depth + 1);
        }
        while ((flags & More) != 0);

        // Fixed-point number with 14 fractional bits: 8192 gives 0.5.
        float Share(int from) => font.S16(from) / 16384f;
    }

    private void DrawContours(int ends, int contours, Outline outline, Matrix3x2 place)
    {
        // The ends are inclusive point indices, so the last one plus 1 is the number of points.
        var count = font.U16(ends + 2 * (contours - 1)) + 1;
        var (flags, x, y) = (new byte[count], new short[count], new short[count]);
        // Skips the ends, the 2-byte instruction length and the instructions.
        var next = ReadFlags(ends + 2 * contours + 2 + font.U16(ends + 2 * contours), flags);
        next = ReadCoordinates(next, flags, x, XIsByte, XIsSameOrPositive);
        ReadCoordinates(next, flags, y, YIsByte, YIsSameOrPositive);
        var points = new Vector2[count];
        for (var i = 0; i < count; i++)
            points[i] = Vector2.Transform(new Vector2(x[i], y[i]), place);
        var first = 0;
        for (var i = 0; i < contours; i++)
        {
            var last = font.U16(ends + 2 * i);
            if (last >= first)
                DrawContour(flags.AsSpan(first..(last + 1)), points.AsSpan(first..(last + 1)), outline);
            first = last + 1;
        }
    }

    private static void DrawContour(ReadOnlySpan<byte> flags, ReadOnlySpan<Vector2> points, Outline outline)
    {
        var count = points.Length;
        var start = 0;
        while (start < count && (flags[start] & OnCurve) == 0)
            start++;
        // Between two control points lies an implied point on the curve.
        var pen = start < count ? points[start] : (points[0] + points[count - 1]) / 2;
        outline.Begin(pen);
        Vector2? control = null;
        // Goes on to i == count to return to the starting point and close the contour. With A and
        // D on the curve and B and C as controls between them, it emits a curve to the middle of B
        // and C, a curve to D and a line to A.
        for (var i = 1; i <= count; i++)
        {
            var index = (start + i) % count;
            var point = points[index];
            if ((flags[index] & OnCurve) != 0)
            {
                if (control is { } bend)
                    outline.Curve(bend, point);
                else
                    outline.Line(point);
                control = null;
            }
            else
            {
                if (control is { } former)
                    outline.Curve(former, (former + point) / 2);
                control = point;
            }
        }
        if (control is { } last)
            outline.Curve(last, pen);
        outline.End();
    }

    private int ReadFlags(int at, Span<byte> flags)
    {
        for (var i = 0; i < flags.Length; i++)
        {
            var flag = flags[i] = (byte)font.U8(at++);
            if ((flag & Repeats) == 0)
                continue;
            // The count excludes the flag itself: a count of 3 fills four points.
            for (var repeats = font.U8(at++); repeats > 0; repeats--)
                flags[++i] = flag;
        }
        return at;
    }

    /// <summary>
    /// Coordinates are stored as differences from the previous point. Without isByte,
    /// isSameOrPositive means no change and no stored bytes; with it, it gives the sign. Bytes 50
    /// (positive) and 20 (negative), then "same", give 50, 30, 30.
    /// </summary>
    private int ReadCoordinates(int at, ReadOnlySpan<byte> flags, Span<short> values, int isByte, int isSameOrPositive)
    {
        var value = 0;
        for (var i = 0; i < flags.Length; i++)
        {
            if ((flags[i] & isByte) != 0)
                value += (flags[i] & isSameOrPositive) != 0 ? font.U8(at++) : -font.U8(at++);
            else if ((flags[i] & isSameOrPositive) == 0)
            {
                value += font.S16(at);
                at += 2;
            }
            values[i] = (short)value;
        }
        return at;
    }
}
