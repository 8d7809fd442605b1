/*
 * Builds the tracks and fills of straight bars in three heights, a ring with its fill, and the two
 * parts of a scroll bar. Sized yields one track and four fills per height, all with the same size
 * and borders, so that a fill lies exactly over its track. The borders keep the round ends out of
 * the stretched part, which is why the images can be so short.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Progress bars. A bar and its fill have the same size. The game shows the completed part of the fill.</summary>
public static class Bars
{
    private const float Edge = 3.5f;

    private static readonly Tone Hollow = "#4A3020";

    private static readonly (string Name, Tone Colour)[] Fillings = [("blue", "#4FA8F5"), ("green", "#5BC23F"), ("gold", "#FFBE34"), ("pink", "#FF86A0")];

    public static IEnumerable<Picture> Pictures =>
    [
        .. from height in new[] { 42, 34, 29 } from picture in Sized(height) select picture,
        new("ring", 116, 116, p =>
        {
            // The ring's stroke covers radii 39 to 54, and the ink disc of 40 then trims its inner
            // edge. The stroke in ring_fill covers 39.5 to 53.5, so it stays within the track.
            p.Fill(Circle(58, 58, 58), Ink);
            p.Line(Circle(58, 58, 46.5f), "#5A3A24", 15);
            p.Fill(Circle(58, 58, 40), Ink);
            p.FillRadial(Circle(58, 58, 36), 58, 58, 36, "#CFEBFF", "#4C93DB");
        }),
        new("ring_fill", 116, 116, p =>
        {
            p.Line(Circle(58, 58, 46.5f), "#FF86A0", 14);
            p.Line("M62 7.5A51 51 0 0 1 101 32", "#FFD0DA", 3.5f);
        }),
        new("scroll_track", 14, 20, p => p.Fill(Round(0, 0, 14, 20, 7), "#D9BE8C"), new Borders(0, 8, 0, 8)),
        new("scroll_thumb", 14, 20, p => p.Fill(Round(0, 0, 14, 20, 7), Frame), new Borders(0, 8, 0, 8)),
    ];

    private static IEnumerable<Picture> Sized(int height)
    {
        // A height of 42 gives a width of 50 with borders of 23, which leaves 4 to stretch. For
        // 29, integer division gives borders of 16, still more than the radius of 14.5.
        var width = height + 8;
        var borders = new Borders(height / 2 + 2, 0, height / 2 + 2, 0);
        yield return new Picture($"bar_{height}", width, height, p => Panels.Recess(p, width, height, height / 2f, Hollow), borders);
        foreach (var (name, colour) in Fillings)
            yield return new Picture($"fill_{name}_{height}", width, height, p => Filling(p, width, height, colour), borders);
    }

    private static void Filling(Painter p, float width, float height, Tone colour)
    {
        var inner = height - 2 * Edge;
        // The clip is needed because the boxes below overshoot the rounded shape. At a height of
        // 42, inner is 35: the shade starts at 25.9 and the highlight spans 9.1 to 16.1.
        using (p.Inside(Round(Edge, Edge, width - 2 * Edge, inner, inner / 2)))
        {
            p.Fill(Box(0, 0, width, height), colour);
            p.Fill(Box(0, Edge + inner * .64f, width, height), Shade(colour, .25f));
            p.Fill(Round(Edge + 5, Edge + inner * .16f, width - 2 * Edge - 10, inner * .2f, inner * .1f), White, .55f);
        }
    }
}
