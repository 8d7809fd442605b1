/*
 * Builds the pictures for the battle display and the build menu. Pictures lists them by name and
 * size, with a lambda or method that paints each one. Simple plates come from three Blocks, while
 * Building makes the cards of the build menu, one for each rarity and one for the off state. Keep
 * composes the castle of a tier from a wall and calls to Tower, and there the order of drawing
 * decides what covers what.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>The battle's HUD: players, time, gold and the build menu.</summary>
public static class Displays
{
    /// <summary>
    /// These three blocks differ only in their face and lip colours; the shapes are given where
    /// they are drawn.
    /// </summary>
    private static readonly Block Home = new(Blue, BlueDark);
    private static readonly Block Visitor = new(Red, "#8C2416");
    private static readonly Block Time = new(Parchment, "#C9A06A");

    /// <summary>
    /// The heights of the layers in hud_board add up to its 76: 4 + 5 + 19 + 3 + 23 + 3 + 19.
    /// Change them together.
    /// </summary>
    public static IEnumerable<Picture> Pictures =>
    [
        new("hud_home", 80, 62, p => Home.Draw(p, 0, 0, 80, 62, 20, 6), new Borders(50, 0, 28, 0)),
        new("hud_visitor", 80, 62, p => Visitor.Draw(p, 0, 0, 80, 62, 20, 6), new Borders(50, 0, 28, 0)),
        new("hud_time", 80, 74, p => Time.Draw(p, 0, 0, 80, 74, 22, 7), new Borders(50, 0, 28, 0)),
        Strips.Across("hud_board", 76, (4, Ink), (5, "#B98250"), (19, Palette.Wood), (3, "#754A29"), (23, Palette.Wood), (3, "#754A29"), (19, Palette.Wood)),
        new("hud_shelf", 120, 120, Shelf, new Borders(30, 30, 30, 30)),
        new("hud_gauge", 60, 48, Gauge, new Borders(28, 0, 28, 0)),
        new("dot", 14, 14, p => p.Dot(7, 7, 6.5f, White)),
        .. from tier in Enumerable.Range(1, 3) select Picture.Centred($"hud_tier_{tier}", 84, 96, p => Keep(p, tier)),
        .. Rarity.All.Select(r => Building(r.Name, r.Colour, "#BFE3F5", "#8CBF4D")),
        Building("off", Block.Grey.Face, "#B8B2A8", "#8F897F"),
        // Points from the build menu to the terrain. The cards cover its lower end.
        new("build_pointer", 64, 120, p => p.Fill("M8 116L29 10Q32 5 35 10L56 116Z", Parchment, Ink, 4)),
        new("build_locked", 74, 28, p => p.Fill(Round(2, 2, 70, 24, 12), "#C2453A", Ink, 3.5f)),
        new("build_upgrade", 34, 34, p =>
        {
            p.Toy(Circle(17, 17, 14.5f), Green, 3, 2);
            p.Fill("M17 8L25 17H20.5V25H13.5V17H9Z", White);
        }),
    ];

    /// <summary>A wooden shelf at the lower edge of wide windows.</summary>
    private static void Shelf(Painter p)
    {
        // The shape is 150 high in a picture of 120, so its lower corners fall outside and the
        // shelf ends in a straight edge.
        p.Fill(Round(0, 0, 120, 150, 24), Ink);
        p.Fill(Round(4, 4, 112, 150, 20), Palette.Wood);
        p.Line("M24 6.5H96", "#B98250", 4);
    }

    /// <summary>A bar along the lower edge of the gold display. It fills up until more gold arrives.</summary>
    private static void Gauge(Painter p)
    {
        // The clip ends at 44.5 with round ends, so the band that starts at 33 follows the curve
        // of the display instead of having square corners.
        using (p.Inside(Round(3.5f, 3.5f, 53, 41, 20.5f)))
        {
            p.Fill(Box(0, 33, 60, 12), Gold);
            p.Fill(Box(0, 33, 60, 4), "#FFE89A");
        }
    }

    /// <summary>A castle with one tower per tier.</summary>
    private static void Keep(Painter p, int tier)
    {
        using var at = p.At(0, 14);
        // The middle tower comes first so that the wall covers its foot. The side towers come
        // after the wall and stand in front of it. Tier 1 has the left tower, tier 2 both side
        // towers and tier 3 the middle one too.
        if (tier > 2)
            Tower(p, 0, 18, 26, 48);
        p.Toy("M-24 30V-10H-14V-2H-5V-10H5V-2H14V-10H24V30Z", "#F4EDE0", 5, 3, 4);
        p.Fill("M-8 30V16C-8 6 8 6 8 16V30Z", "#7B4A2A", Ink, 3.5f);
        Tower(p, -26, 30, 20, 34);
        if (tier > 1)
            Tower(p, 26, 30, 20, 34);
    }

    private static void Tower(Painter p, float x, float foot, float width, float height)
    {
        // Y grows downwards, so the top is the foot minus the height. The left tower has its foot
        // at 30 and its top at -4, and its roof rises by the tower's width to -24.
        var top = foot - height;
        p.Toy(Box(x - width / 2, top, width, height), "#F4EDE0", 5, 2.5f, 4);
        p.Toy($"M{x - width * .72f} {top}L{x} {top - width}L{x + width * .72f} {top}Z", Blue, 5, 2.5f, 4);
    }

    private static Picture Building(string name, Tone rim, Tone sky, Tone grass) =>
        new($"build_{name}", 104, 118, p =>
        {
            p.Fill(Round(0, 0, 104, 118, 17), Ink);
            p.Fill(Round(3, 3, 98, 112, 14), rim.Mix(Ink, .35f));
            // This fill is 4.5 shorter than the darker one below it, which leaves a shaded edge
            // under the card.
            p.Fill(Round(3, 3, 98, 107.5f, 14), rim);
            p.Line("M20 6H84", Light(rim, .6f), 3);
            p.Fill(Round(7, 7, 90, 84, 10), Ink);
            p.FillGradient(Round(9.5f, 9.5f, 85, 79, 8), 10, 88, (0, sky), (1, grass));
        });
}
