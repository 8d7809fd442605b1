/*
 * Paints the pieces of the land, and the sky, cloud and sun as images of their own, since a piece
 * leaves the space above its hills empty. Meadow and Valley paint from the hills to the
 * foreground, alternating between bands of land and the things that stand on them. Band fills
 * everything from its upper edge to the bottom of the piece, so bands must come in the order of
 * their index, and whatever is painted before a band disappears where the band covers it. The
 * small helpers each take a list of places and paint it in the given order.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;
using static Taloran.Art.Interface.Scenery.Nature;

namespace Taloran.Art.Interface.Scenery;

/// <summary>
/// The land around the castle, in pieces that join at both ends: the meadow is in the middle, with valleys on both
/// sides. A narrow window shows the middle 750 units of the meadow.
/// </summary>
public static class Landscape
{
    private const int Width = 1364;
    private const int Height = 1334;

    /// <summary>The left edge of the part of the meadow that a narrow window shows.</summary>
    private const int PageLeft = (Width - 750) / 2;

    private static readonly Tone Leaves = "#5E9E3E";
    /// <summary>
    /// Firs among the ordinary trees use this colour; those on the far hills use the lighter one
    /// below.
    /// </summary>
    private static readonly Tone Needles = "#4E9152";
    private static readonly Tone FarNeedles = "#6FAF5B";
    private static readonly Tone Blades = "#5E8E31";
    private static readonly Tone Butter = "#FFE27A";
    private static readonly Tone Coral = "#FF9076";

    // The bands of land from the hills to the foreground. Join is the y coordinate of a band's upper edge at both ends of a piece.
    private static readonly (Tone Colour, float Join)[] Bands = [("#A9CF93", 404), ("#93C467", 447), ("#8CBF4D", 478), ("#82B545", 690), ("#78AA42", 960), ("#6C9C3D", 1190)];

    public static IEnumerable<Picture> Pictures =>
    [
        new("meadow", Width, Height, Meadow),
        new("valley", Width, Height, Valley),
        new("sky", 24, 490, p => p.FillGradient(Box(0, 0, 24, 490), 0, 490, (0, "#62BDE9"), (.5f, "#B9E5EE"), (.8f, "#E3F2DC"), (1, "#FFF3CB")), new Borders(8, 0, 8, 0)),
        Picture.Centred("cloud", 180, 90, p => Cloud(p, 4, 10, 1)),
        Picture.Centred("sun", 132, 132, p =>
        {
            // The paler disc must come first, as the smaller one leaves only a ring of it visible.
            // Its radius of 62 stays within the 66 units from the centre to the edge.
            p.Dot(0, 0, 62, "#FFF9DA");
            p.Dot(0, 0, 50, "#FFE98E");
        }),
    ];

    private static void Meadow(Painter p)
    {
        Band(p, 0, (180, 356), (300, 418), (440, 350), (560, 412), (700, 348), (850, 408), (960, 352), (1120, 398), (1240, 350));
        Band(p, 1, (130, 398), (260, 430), (420, 404), (640, 440), (820, 400), (1010, 440), (1180, 400));
        // These trees stand below the edge of band 1 and come before band 2, so the nearer land
        // can cover them.
        FarTrees(p, (341, 438, .5f), (377, 432, .42f), (1007, 434, .5f), (971, 428, .42f), (867, 426, .36f), (497, 428, .36f), (247, 440, .5f), (207, 436, .4f), (97, 430, .45f), (127, 434, .36f), (1137, 434, .46f), (1177, 428, .38f), (1290, 440, .5f));
        Band(p, 2, (340, 456), (680, 444), (1020, 456));
        Band(p, 3, (300, 628), (682, 612), (1060, 640));
        Band(p, 4, (420, 900), (900, 930));
        Band(p, 5, (420, 1150), (1000, 1170));
        // From here to the end of the method x counts from the left edge of the page, which is 307
        // in the piece. Things beside the page therefore have an x below 0 or above 750. The bands
        // must stay before this line, or their ends would move away from the edges of the piece.
        using var page = p.At(PageLeft, 0);
        Pond(p);
        Road(p);
        Fence(p, 600, 636, 8, 42);
        Tufts(p, (60, 700, 1), (690, 690, 1), (-40, 540, .9f), (-230, 680, 1), (840, 540, .9f), (920, 700, 1.1f), (-120, 900, 1.4f), (860, 930, 1.4f), (980, 860, 1.3f));
        Rocks(p, (110, 610, .8f), (980, 570, .8f), (884, 846, 1.1f));
        Trees(p, false, (-250, 500, .8f), (820, 500, .6f), (90, 508, .8f), (674, 508, .78f), (1010, 522, .95f), (34, 684, .9f));
        Trees(p, true, (-90, 486, .6f), (120, 486, .62f), (640, 486, .6f), (900, 490, .7f), (940, 510, .85f), (-200, 520, .9f), (880, 716, 1.1f), (-150, 740, 1.2f), (944, 750, 1.3f));
        // Trees paints one kind per call, so the nearest leafy trees need a call of their own to
        // come after the firs.
        Trees(p, false, (-216, 776, 1.3f), (1000, 776, 1.2f));
        Flowers(p, (186, 662, 1, White), (92, 698, 1, Coral), (722, 704, 1, Butter), (-60, 790, 1.2f, Coral), (-36, 806, 1.2f, White), (780, 664, 1, White), (804, 680, 1, Butter), (-70, 860, 1.4f, Butter), (-44, 876, 1.4f, White), (820, 880, 1.4f, White));
        Bushes(p, (-66, 1176, 1.2f), (846, 1190, 1.3f), (-150, 1216, .9f), (790, 1226, 1));
    }

    /// <summary>
    /// All coordinates here are those of the whole piece, from 0 to 1364, unlike the page
    /// coordinates in Meadow.
    /// </summary>
    private static void Valley(Painter p)
    {
        Band(p, 0, (150, 352), (300, 410), (430, 340), (620, 404), (760, 346), (930, 398), (1080, 330), (1240, 396));
        Band(p, 1, (160, 396), (330, 440), (520, 398), (700, 440), (880, 392), (1060, 430), (1200, 398));
        FarTrees(p, (60, 440, .44f), (92, 436, .36f), (360, 442, .5f), (400, 438, .4f), (430, 436, .46f), (600, 432, .4f), (640, 438, .5f), (900, 430, .5f), (934, 428, .42f), (1010, 436, .36f), (1110, 430, .5f), (1142, 424, .42f), (1176, 428, .5f), (1290, 440, .4f));
        // The mill comes before band 2, whose edge passes at about y 464 here. The land thus
        // covers the foot of the mill at 470, and it seems to stand behind the rise.
        Mill(p, 196, 470, .72f);
        Band(p, 2, (240, 462), (520, 500), (900, 470), (1150, 452));
        Band(p, 3, (200, 640), (480, 700), (880, 660), (1160, 620));
        Trees(p, false, (330, 520, .8f), (900, 520, .8f), (1000, 528, .8f), (470, 530, .8f), (760, 540, .9f), (1200, 540, .9f), (1052, 548, 1));
        Trees(p, true, (376, 540, .95f), (950, 540, .95f), (430, 556, 1), (1250, 556, .9f), (60, 560, .9f), (560, 560, .9f));
        Band(p, 4, (260, 880), (520, 930), (940, 900), (1160, 860));
        Tufts(p, (130, 620, 1), (290, 720, 1.1f), (470, 790, 1.2f), (900, 700, 1.1f), (1090, 690, 1.1f), (1240, 800, 1.2f), (180, 860, 1.4f), (1010, 840, 1.4f));
        Rocks(p, (250, 660, 1), (1130, 730, 1.2f), (1170, 742, .8f), (690, 760, 1));
        Trees(p, false, (110, 800, 1.3f), (390, 800, 1.3f), (1030, 800, 1.3f));
        Trees(p, true, (880, 800, 1.4f), (660, 820, 1.4f), (950, 832, 1.5f), (468, 836, 1.5f));
        Trees(p, false, (1280, 850, 1.4f));
        Flowers(p, (210, 760, 1.2f, White), (236, 774, 1.2f, Butter), (320, 900, 1.5f, Coral), (352, 916, 1.5f, White), (1110, 900, 1.5f, White), (1140, 880, 1.5f, Butter), (1220, 700, 1.1f, Coral));
        // The nearest band comes after everything in the middle distance, and only the large
        // trees, bushes and tufts of the foreground follow it.
        Band(p, 5, (260, 1150), (520, 1080), (860, 1090), (1120, 1160));
        Trees(p, true, (980, 1146, 1.9f), (560, 1160, 2.1f), (890, 1190, 2.3f));
        Trees(p, false, (820, 1150, 2.1f), (360, 1150, 1.9f), (452, 1206, 2.3f));
        Bushes(p, (1060, 1206, 1.5f), (1000, 1250, 1.2f), (352, 1250, 1.5f));
        Tufts(p, (150, 1240, 1.8f), (600, 1270, 1.8f), (1180, 1240, 1.8f), (760, 1260, 1.8f));
    }

    /// <summary>
    /// Paints a band of land. Its upper edge has the same height at both ends of every piece, so the pieces fit together in any order.
    /// </summary>
    private static void Band(Painter p, int index, params (float X, float Y)[] edge)
    {
        // The points given by the caller must run from left to right between x 20 and 1344,
        // because the fixed points at both ends are put around them. With two points of equal
        // height on each side, the edge is level where it crosses 0 and 1364, so neighbouring
        // pieces meet without a step or a kink.
        var (colour, join) = Bands[index];
        (float X, float Y)[] points = [(-20, join), (20, join), .. edge, (Width - 20, join), (Width + 20, join)];
        var path = $"M{points[0].X} {points[0].Y}";
        for (var i = 1; i < points.Length; i++)
        {
            // Both control points lie halfway between the two points, each at the height of its
            // own. The edge is therefore level at every point, its curves join smoothly, and it
            // does not rise or fall beyond the points themselves. From (20, 404) to (180, 356) the
            // controls are (100, 404) and (100, 356).
            var middle = (points[i - 1].X + points[i].X) / 2;
            path += $"C{middle} {points[i - 1].Y} {middle} {points[i].Y} {points[i].X} {points[i].Y}";
        }
        // The path goes down to the bottom on the right, back to x -20 and up again, which leaves
        // both side edges outside the image.
        p.Fill($"{path}V{Height}H-20Z", colour);
    }

    private static void Pond(Painter p)
    {
        // This shift adds to that of the page: a point at x -190 ends up at 307 - 66 - 190 = 51 in
        // the piece.
        using var at = p.At(-66, 44);
        p.Fill("M-190 596C-150 548 110 530 168 588C176 640 -30 662 -110 650C-170 642 -206 628 -190 596Z", "#6C9E38");
        p.Fill("M-178 598C-140 558 100 542 156 590C160 630 -30 650 -106 640C-160 632 -190 622 -178 598Z", "#4FB7C8");
        p.Line("M-120 582C-60 562 70 560 124 584M-90 622q40 10 84 6M40 612q26 2 44 -4", "#BDEBF0", 5, .8f);
    }

    private static void Road(Painter p)
    {
        // The road widens from 48 units at the top to 320 at the bottom to suggest depth. It ends
        // at y 1340, below the piece, so its lower outline stays out of sight.
        p.Fill("M352 530C346 604 300 622 288 652C268 700 330 720 326 800C322 900 250 960 240 1340H560C560 1000 512 900 500 800C490 720 420 694 424 648C428 616 404 600 400 530Z", "#C9A467", "#A9834A", 8);
        p.Fill("M360 530C352 606 312 624 302 654C286 700 346 720 344 800C340 900 272 960 262 1340H538C538 1000 494 900 482 800C472 720 406 694 410 648C412 618 396 600 392 530Z", "#E2C68C");
        // The stones grow towards the viewer, from 8 by 3 at y 600 to 26 by 9 at y 1050.
        foreach (var (x, y, width, height) in new[] { (360, 640, 12, 5), (398, 690, 15, 6), (340, 668, 9, 4), (420, 742, 16, 6), (374, 600, 8, 3), (380, 830, 20, 7), (440, 900, 22, 8), (330, 960, 24, 8), (420, 1050, 26, 9) })
            p.Oval(x, y, width, height, "#CDAA6C");
    }

    private static void FarTrees(Painter p, params (float X, float Y, float Scale)[] places)
    {
        // No limit on outlines is needed here, as these trees are at most half size.
        foreach (var (x, y, scale) in places)
            Fir(p, x, y, scale, FarNeedles);
    }

    /// <summary>
    /// Paints trees of one kind in the given order, so the farthest must come first. Outlines grow with the scale of a tree, but only up
    /// to 1.2 times their normal width.
    /// </summary>
    private static void Trees(Painter p, bool firs, params (float X, float Y, float Scale)[] places)
    {
        foreach (var (x, y, scale) in places)
        {
            // At scale .8 the factor stays 1 and the outline shrinks with the tree. At 1.5 it is
            // .8, and 1.5 * .8 gives the limit of 1.2. It is released after each tree, so factors
            // do not add up.
            using var lines = p.ThinLines(Math.Min(1, 1.2f / scale));
            if (firs)
                Fir(p, x, y, scale, Needles);
            else
                Tree(p, x, y, scale, Leaves);
        }
    }

    private static void Bushes(Painter p, params (float X, float Y, float Scale)[] places)
    {
        foreach (var (x, y, scale) in places)
        {
            // Without an upper limit the factor cancels the scale completely, so bushes of every
            // size have the same outline, even those smaller than 1.
            using var lines = p.ThinLines(1 / scale);
            using var at = p.At(x, y, scale);
            p.Oval(6, 6, 58, 11, "#2E4A1E", .3f);
            p.Toy("M-52 6C-70 -14 -52 -38 -34 -34C-28 -62 14 -66 22 -42C44 -50 66 -22 50 6C20 12 -24 12 -52 6Z", Leaves, 9, 4);
        }
    }

    private static void Tufts(Painter p, params (float X, float Y, float Scale)[] places)
    {
        foreach (var (x, y, scale) in places)
        {
            // Tuft gets no scale of its own, so the painter is scaled around it and the tuft
            // painted at the origin. Flowers works in the same way.
            using (p.At(x, y, scale))
                Tuft(p, 0, 0, Blades);
        }
    }

    private static void Rocks(Painter p, params (float X, float Y, float Scale)[] places)
    {
        foreach (var (x, y, scale) in places)
            Rock(p, x, y, scale);
    }

    private static void Flowers(Painter p, params (float X, float Y, float Scale, Tone Colour)[] places)
    {
        foreach (var (x, y, scale, colour) in places)
        {
            using (p.At(x, y, scale))
                Flower(p, 0, 0, colour);
        }
    }

    private static void Mill(Painter p, float x, float y, float scale)
    {
        using var at = p.At(x, y, scale);
        p.Oval(14, 4, 60, 11, "#2E4A1E", .3f);
        p.Toy("M-30 4L-21 -92H21L30 4Q0 14 -30 4Z", "#E3D6BE", 10, 4, 4);
        p.Toy("M-27 -88Q-20 -122 0 -126Q20 -122 27 -88Q0 -80 -27 -88Z", Blue, 7, 3, 4);
        p.Fill("M-9 6V-18a9 9 0 0 1 18 0V6Z", Palette.Wood, Ink, 3.5f);
        // The four sails are a quarter turn apart, and the starting angle of 20 keeps them from
        // standing upright. Each is painted pointing up from the hub at (0, -92), and the painter
        // is turned around that point.
        foreach (var turn in new[] { 20, 110, 200, 290 })
        {
            using (p.At(0, -92, 1, turn))
            {
                p.Line("M0 0V-78", Ink, 8);
                p.Toy("M4 -22H22V-78H4Z", "#F8EACB", 4, 2);
                p.Line("M0 0V-78", "#B27A47", 3.5f);
            }
        }
        // The hub comes last to cover the inner ends of the sails.
        p.Dot(0, -92, 7, Ink);
        p.Dot(0, -92, 4, Gold);
    }
}
