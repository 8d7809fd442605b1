/*
 * Builds the bars at the top and bottom of the screen, the boards that sit on them, and the tabs,
 * headings and awning. Plain bars are stacks of layers made by Strips.Across, while shaped parts
 * are painted by lambdas or by the private methods below. Boards repeat the layer heights of their
 * bar by hand, so a change to a bar has to be carried over to its board.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>The bars, tabs and headings around the pages.</summary>
public static class Shell
{
    private static readonly Tone Copper = "#B5643A";

    /// <summary>
    /// Strips.Across stacks the layers without comparing their sum to the height, so keep them
    /// equal: 4 + 25 + 3 + 32 + 16 + 7 + 5 = 92 for the top bar.
    /// </summary>
    public static IEnumerable<Picture> Pictures =>
    [
        Strips.Across("top_bar", 92, (4, Light(Frame, .4f)), (25, Frame), (3, Shade(Frame, .16f)), (32, Frame), (16, Shade(Frame, .16f)), (7, Shade(Frame, .42f)), (5, Ink)),
        Strips.Across("bottom_bar", 122, (4, Ink), (4, "#B98350"), (88, "#7A4A2A"), (26, "#6A3F23")),
        new("top_board", 80, 92, p =>
        {
            // Starting at -40 pushes the upper round corners off the image and leaves only the
            // lower ones. The nested shapes end at 92, 87 and 80, which reproduces the bar's last
            // layers of 7 and 5.
            using var board = p.Inside(Round(0, -40, 80, 132, 26));
            p.Fill(Box(0, 0, 80, 92), Ink);
            p.Fill(Round(5, -40, 70, 127, 22), Shade(Frame, .42f));
            using var face = p.Inside(Round(5, -40, 70, 120, 20));
            p.Fill(Box(0, 0, 80, 92), Frame);
            p.Fill(Box(0, 0, 80, 4), Light(Frame, .4f));
            p.Fill(Box(0, 29, 80, 3), Shade(Frame, .16f));
            p.Fill(Box(0, 64, 80, 28), Shade(Frame, .16f));
        }, new Borders(30, 0, 30, 0)),
        new("bottom_board", 80, 122, p =>
        {
            // The shape runs on to 162, 40 below the image, so its lower corners of radius 26 are
            // cut off and the sides leave the image straight.
            p.Fill(Round(0, 0, 80, 162, 26), Ink);
            using var face = p.Inside(Round(5, 4, 70, 158, 22));
            p.Fill(Box(0, 0, 80, 122), "#7A4A2A");
            p.Fill(Box(0, 4, 80, 4), "#B98350");
            p.Fill(Box(0, 96, 80, 26), "#6A3F23");
        }, new Borders(30, 0, 30, 0)),
        new("bottom_seam", 9, 92, p =>
        {
            p.Line("M3 4V88", "#4F2E1A", 5);
            p.Line("M7 4V88", "#96643A", 2);
        }),
        new("bottom_tab", 298, 142, BottomTab, new Borders(32, 32, 32, 30)),
        new("tab_active", 60, 74, p => Tab(p, 0, Parchment), new Borders(26, 26, 26, 10)),
        new("tab_idle", 60, 74, p => Tab(p, 10, "#B98B54"), new Borders(26, 36, 26, 10)),
        new("tab_board", 56, 56, p =>
        {
            p.Fill(Round(0, 0, 56, 56, 0, 22), Ink);
            p.Fill(Round(4, 4, 48, 48, 0, 18), Parchment);
        }, new Borders(26, 8, 26, 26)),
        Strips.Across("groove", 8, (5, "#6B4426"), (3, "#B98350")),
        new("heading", 56, 42, p =>
        {
            // A radius of half the height gives fully round ends. The side borders of 24 keep
            // those 21 wide ends out of the stretched middle.
            p.Fill(Round(0, 0, 56, 42, 21), Ink);
            p.Fill(Round(4, 4, 48, 34, 17), "#B98B54");
            p.Fill(Round(4, 4, 48, 29, 14.5f), Parchment);
        }, new Borders(24, 0, 24, 0)),
        new("heading_copper", 44, 38, p =>
        {
            p.Fill(Round(0, 0, 44, 38, 12), Ink);
            p.Fill(Round(4, 4, 36, 30, 9), Shade(Copper, .3f));
            p.Fill(Round(4, 4, 36, 25, 9), Copper);
        }, new Borders(16, 0, 16, 0)),
        new("awning", 100, 38, Awning),
    ];

    /// <summary>The tab of the active page. It glows and is taller than the bar.</summary>
    private static void BottomTab(Painter p)
    {
        var shape = Round(2.5f, 2.5f, 293, 170, 26);
        using (p.Inside(shape))
        {
            p.Fill(Box(0, 0, 298, 142), Block.Blue.Face);
            p.Fill(Box(0, 0, 298, 56), White, .12f);
            p.Rays(149, 56, 190, 16, White, .16f, 5);
            p.Glow(149, 56, 120, "#D5EEFF", .6f, 84);
            p.Fill(Box(0, 130, 298, 12), Block.Blue.Lip);
        }

        // Both outlines are drawn after the clip has ended, as it would cut away their outer
        // halves. The dark one comes last and covers the outer part of the light one.
        p.Line(Round(5, 5, 288, 170, 24), Light(Block.Blue.Face, .7f), 5);
        p.Line(shape, Ink, 4.5f);
    }

    private static void Tab(Painter p, float top, Tone colour)
    {
        // Both fills end at 74 whatever top is, so there is no dark line at the foot and the tab
        // opens downwards. A lower top needs a larger upper border, hence 36 for the idle tab
        // against 26.
        p.Fill(Round(0, top, 60, 74 - top, 18, 0), Ink);
        p.Fill(Round(4, top + 4, 52, 70 - top, 14, 0), colour);
        p.Line($"M18 {top + 7.5f}H42", Light(colour, .6f), 3.5f);
    }

    /// <summary>Two stripes of the market awning. The game repeats them across the page.</summary>
    private static void Awning(Painter p)
    {
        foreach (var (x, colour) in new[] { (0, Block.Red.Face), (50, "#FFF4DC") })
        {
            // The half circle of radius 25 hangs from 9 down to 34, which leaves room for the
            // outline within 38. Starting at -10 keeps the upper outline out of the image.
            var stripe = $"M{x} -10H{x + 50}V9A25 25 0 0 1 {x} 9Z";
            p.Fill(stripe, Shade(colour, .25f), Ink, 4);
            // The same shape, moved up and left but clipped to its old place, leaves the darker
            // colour visible along the lower right edge.
            using (p.Inside(stripe))
            using (p.At(-1.5f, -5))
                p.Fill(stripe, colour);
        }

        p.Fill(Box(0, 0, 100, 4), Ink, .28f);
    }
}
