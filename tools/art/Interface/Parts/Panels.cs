/*
 * Builds the backgrounds that other parts lie on: framed panels, wooden plates, hollows, rows and
 * pills. Most pictures come from three helpers: Wood for raised plates, Recess for hollows and
 * Field for flat rows. Each helper stacks a few rounded shapes, and the parts of a lower shape
 * that stay uncovered form the outline and the shaded edge. Wood and Recess take their size from
 * the caller, and Recess also serves the switches in Marks.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Backgrounds for other parts, from popups to single fields.</summary>
public static class Panels
{
    /// <summary>
    /// Palette.Wood and Palette.Recess are written in full because the methods Wood and Recess hide
    /// the imported colours. The borders of a pill leave 4 in the middle at both sizes: 60 - 2 * 28
    /// and 46 - 2 * 21.
    /// </summary>
    public static IEnumerable<Picture> Pictures =>
    [
        new("panel", 92, 92, p => Panel(p, 92), new Borders(44, 44, 44, 44)),
        new("panel_head", 606, 152, Head, new Borders(24, 24, 24, 8)),
        new("shelf", 64, 66, p => Wood(p, 0, 0, 64, 66, 22, Palette.Wood), new Borders(28, 28, 28, 32)),
        new("plate", 64, 66, p => Wood(p, 0, 0, 64, 66, 22, Frame), new Borders(28, 28, 28, 32)),
        new("recess", 52, 52, p => Recess(p, 52, 52, 20, Palette.Recess), new Borders(24, 24, 24, 24)),
        new("recess_parchment", 52, 52, p => Recess(p, 52, 52, 14, Parchment), new Borders(24, 24, 24, 24)),
        new("recess_blue", 120, 120, RecessBlue, new Borders(24, 24, 24, 24)),
        new("text_field", 52, 58, p => Recess(p, 52, 58, 16, "#FFFBF0"), new Borders(24, 24, 24, 24)),
        new("field", 44, 44, p => Field(p, "#EBD7AC", 2.5f, 0), new Borders(20, 20, 20, 20)),
        new("row", 44, 44, p => Field(p, "#F3E1BA", 0, 4), new Borders(20, 20, 20, 20)),
        new("row_prize", 44, 44, p => Field(p, "#CBE6A8", 0, 4), new Borders(20, 20, 20, 20)),
        new("row_victory", 44, 44, p => Field(p, "#DDEFCB", 0, 4, "#5BBB45"), new Borders(20, 20, 20, 20)),
        new("row_defeat", 44, 44, p => Field(p, "#F6D9C4", 0, 4, "#E5543F"), new Borders(20, 20, 20, 20)),
        new("row_draw", 44, 44, p => Field(p, "#DFE3E2", 0, 4, "#7C8FA6"), new Borders(20, 20, 20, 20)),
        new("row_self", 44, 44, Self, new Borders(20, 20, 20, 20)),
        .. Pills,
    ];

    // Height 48 is mostly for amounts, 34 for smaller labels.
    private static IEnumerable<Picture> Pills =>
        from size in new[] { 48, 34 }
        from ground in new (string Name, Tone Colour)[] { ("", Palette.Recess), ("_parchment", Parchment) }
        select new Picture($"pill{ground.Name}_{size}", size + 12, size,
            p => Recess(p, size + 12, size, size / 2f, ground.Colour), new Borders(size / 2 + 4, 0, size / 2 + 4, 0));

    /// <summary>Parchment in a wooden frame with four nails.</summary>
    private static void Panel(Painter p, float size)
    {
        const float frame = 17;
        Wood(p, 0, 0, size, size, 26, Frame);
        // Reaches 3.5 beyond the sheet on each side, which gives the parchment a dark outline.
        p.Fill(Round(frame - 3.5f, frame - 3.5f, size - 2 * frame + 7, size - 2 * frame + 7, 21), Ink);
        var sheet = Round(frame, frame, size - 2 * frame, size - 2 * frame, 18);
        p.Fill(sheet, Parchment);
        using (p.Inside(sheet))
        {
            // These strips shade the upper and left edges and light the lower one, so the sheet
            // looks sunk into the frame. They are as long as the whole panel and rely on the clip
            // to end at the sheet.
            p.Fill(Box(frame, frame, size, 7), "#D9BE8C");
            p.Fill(Box(frame, frame, 6, size), "#E6D0A3");
            p.Fill(Box(frame, size - frame - 5, size, 5), "#FFF8E6");
        }

        foreach (var (x, y) in new[] { (13, 13), (size - 13, 13), (13, size - 14), (size - 13, size - 14) })
            p.Toy(Circle(x, y, 5.5f), Gold, 2, 1.5f, 2.6f);
    }

    /// <summary>A cover for the upper end of a panel's parchment. It is light grey with white beams so that the game can colour it.</summary>
    private static void Head(Painter p)
    {
        // The radius of 18 is the same as that of the parchment in Panel, so the cover fits its
        // corners.
        using var sheet = p.Inside(Round(0, 0, 606, 152, 18, 0));
        p.Fill(Box(0, 0, 606, 152), "#E9E9E9");
        p.Rays(110, 76, 560, 22, White, 1, 5);
        p.Fill(Box(0, 148, 606, 4), Ink);
    }

    public static void Wood(Painter p, float x, float y, float width, float height, float radius, Tone colour)
    {
        const float outline = 4;
        p.Fill(Round(x, y, width, height, radius), Ink);
        p.Fill(Round(x + outline, y + outline, width - 2 * outline, height - 2 * outline, radius - 3), Shade(colour, .35f));
        // The face is 5 shorter than the shaded shape under it, so that much shade shows at the
        // lower edge.
        var face = Round(x + outline, y + outline, width - 2 * outline, height - 2 * outline - 5, radius - 3);
        p.Fill(face, colour);
        using (p.Inside(face))
            p.Line($"M{x} {y + outline + 2}h{width}", Light(colour, .5f), 4);
    }

    /// <summary>A hollow with a shadow along its upper edge.</summary>
    public static void Recess(Painter p, float width, float height, float radius, Tone ground, float outline = 3.5f)
    {
        p.Fill(Round(0, 0, width, height, radius), Ink);
        // The radius shrinks by the outline so that both curves stay parallel. It must therefore
        // not be smaller than the outline. A pill of 48 has 24 - 3.5 = 20.5, half of its hollow's
        // height of 41, and keeps fully round ends.
        var hollow = Round(outline, outline, width - 2 * outline, height - 2 * outline, radius - outline);
        // The shade fills the whole hollow first. The ground then starts 4 lower and runs past the
        // lower end, where the clip cuts it, so the shade is left only along the upper edge.
        p.Fill(hollow, Below(ground));
        using (p.Inside(hollow))
            p.Fill(Round(outline, outline + 4, width - 2 * outline, height, radius - outline), ground);
    }

    /// <summary>The board behind the cards of a deck.</summary>
    private static void RecessBlue(Painter p)
    {
        p.Fill(Round(0, 0, 120, 120, 20), Ink);
        var hollow = Round(3.5f, 3.5f, 113, 113, 17);
        p.FillRadial(hollow, 42, 30, 120, "#4D97EA", "#1F5AA8");
        using (p.Inside(hollow))
        {
            // The two shadows overlap in the upper left corner, which makes it the darkest spot.
            p.Fill(Box(3.5f, 0, 113, 11), "#123B70", .8f);
            p.Fill(Box(3.5f, 0, 7, 120), "#123B70", .5f);
        }
    }

    /// <summary>
    /// With a value for above, the shade shows at the top and the field looks sunk; with one for
    /// below, it shows at the bottom and the row looks raised. Without an edge colour there is no
    /// strip on the left.
    /// </summary>
    private static void Field(Painter p, Tone colour, float above, float below, Tone? edge = null)
    {
        p.Fill(Round(0, 0, 44, 44, 16), Below(colour));
        var face = Round(0, above, 44, 44 - above - below, 16);
        p.Fill(face, colour);
        if (edge is { } side)
        {
            // The strip is 10 wide, within the left border of 20. The clip rounds its corners like
            // those of the face.
            using (p.Inside(face))
                p.Fill(Box(0, 0, 10, 44), side);
        }
    }

    /// <summary>The colour of a part's shaded edge: warm for light colours such as parchment, dark for others such as wood.</summary>
    private static Tone Below(Tone colour) => colour.Red > 180 ? colour.Mix("#8A5A33", .3f) : Shade(colour, .4f);

    private static void Self(Painter p)
    {
        Field(p, "#C9E0F6", 0, 4);
        // The face is 44 by 40 after the 4 of shade. A line of 5 whose middle is 2.5 inside ends
        // exactly at its edge, and 13.5 + 2.5 gives its radius of 16.
        p.Line(Round(2.5f, 2.5f, 39, 35, 13.5f), Block.Blue.Face, 5);
    }
}
