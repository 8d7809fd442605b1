/*
 * Paints the castle as a whole, as a framed portrait and as a loose flag cloth, and lends its
 * towers and flags to the arenas. Draw puts the castle together from back to front around the foot
 * of the gate, with y negative upwards. It leaves its flagpoles bare, and the cloth is painted
 * separately by the flag image and by Portrait. Tower and Flag take the position of their foot and
 * build upwards from there.
 */
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Scenery;

/// <summary>The player's castle, and the towers that arenas also have.</summary>
public static class Castle
{
    private static readonly Tone Walls = "#DDD4C4";

    public static IEnumerable<Picture> Pictures =>
    [
        new("castle", 396, 376, p =>
        {
            // The origin leaves 350 units above the gate and 26 below. The highest point is the
            // keep's flagpole at -296 - 46 * 1.05, about -344, so a taller keep needs a taller
            // image.
            using (p.At(198, 350))
                Draw(p);
        }),
        new("castle_flag", 50, 46, p =>
        {
            // The cloth is described from the foot of its pole, which here lies at (2, 54), 8
            // units below the image. Placing the image on a pole has to allow for that.
            using (p.At(2, 54))
                Cloth(p, Gold);
        }),
        new("castle_portrait", 128, 176, Portrait),
    ];

    /// <summary>The castle in a narrow frame. Its outer towers extend beyond the frame.</summary>
    private static void Portrait(Painter p)
    {
        var window = Round(12, 2, 104, 172, 14);
        using (p.Inside(window))
        {
            p.FillGradient(window, 0, 176, (0, "#F3EFB4"), (.5f, "#A9DCF2"), (1, "#A9DCF2"));
            Nature.Cloud(p, 88, 44, .34f);
            p.Fill(Round(0, 140, 128, 60, 0), "#8CC84B");
            p.Fill("M50 140L40 180H88L78 140Z", "#D9C08A");
        }
        // The frame and the castle are painted after the clipping has ended. At this scale the
        // outer roofs reach about 60 units from the middle while the window reaches only 52, so
        // they pass over the frame.
        p.Line(window, Ink, 4);
        using (p.At(64, 144, .315f))
        {
            Draw(p);
            // These positions follow the three flags in Draw, a few units to the right and down,
            // and have to move with them.
            foreach (var (x, y, scale) in new[] { (5f, -291f, 1f), (-147, -181, .7f), (153, -181, .7f) })
            {
                using (p.At(x, y, scale))
                    Cloth(p, Gold);
            }
        }
    }

    /// <summary>A round tower with a pointed roof.</summary>
    public static void Tower(Painter p, float x, float y, float width, float height, Tone roof)
    {
        Tone stone = "#D8CFBF";
        using var at = p.At(x, y);
        p.Toy($"M{-width / 2} 0V{-height}H{width / 2}V0Q0 {width * .16f} {-width / 2} 0Z", stone, width * .22f, 3.5f, 4);
        foreach (var (left, up) in new[] { (-.36f, .28f), (.02f, .46f), (-.2f, .66f), (.1f, .16f) })
            p.Fill(Round(left * width, -up * height, width * .2f, 6, 2.5f), Shade(stone, .16f));

        // The battlements are wider than the shaft, and the roof is wider still. At width 60 the
        // half widths are 30, 38.4 and 41.4.
        var crown = width * .64f;
        p.Toy($"M{-crown} {8 - height}V{-height - 18}H{crown}V{8 - height}Q0 {8 - height + width * .18f} {-crown} {8 - height}Z", stone, width * .2f, 3.5f, 4);

        // The eaves sit 4 units below the top of the battlements so that the roof covers their
        // rim. The tip is a height above the eaves, not a coordinate: for 60 by 104 the eaves are
        // at -118 and the roof ends at -214.
        var (eaves, edge, tip) = (-height - 14, width * .69f, width * 1.6f);
        p.Toy(
            $"M{-edge} {eaves}Q{-edge * .24f} {eaves + 14 - tip * .55f} 0 {eaves - tip}Q{edge * .24f} {eaves + 14 - tip * .55f} {edge} {eaves}Q0 {eaves + width * .2f} {-edge} {eaves}Z",
            roof, width * .2f, 4, 4);
        p.Bar($"M{2 - edge} {eaves}Q0 {eaves + width * .2f} {edge - 2} {eaves}", Gold, 4, 5);
        Window(p, 0, -height * .62f, width * .13f);
    }

    public static void Flag(Painter p, float x, float y, float scale, Tone? cloth = null)
    {
        using (p.At(x, y, scale))
        {
            p.Bar("M0 0V-46", "#C9B48A", 3, 5);
            // Without a colour only the pole is painted, which is what Draw needs.
            if (cloth is { } colour)
                Cloth(p, colour);
        }
    }

    private static void Cloth(Painter p, Tone colour) => p.Toy("M3 -46C16 -54 24 -38 44 -46L36 -32L44 -20C24 -12 16 -28 3 -20Z", colour, 4, 2);

    private static void Window(Painter p, float x, float y, float half)
    {
        // The y is that of the sill. The straight sides and the round arch add up to 2.85 times
        // the half width, so a half width of 8 gives a window 16 wide and 22.8 high.
        p.Fill($"M{x - half} {y}v{-half * 1.85f}a{half} {half} 0 0 1 {half * 2} 0v{half * 1.85f}Z", "#3A2A44", Ink, 3.5f);
        p.Line($"M{x - half * .4f} {y}v{-half * 1.5f}", "#FFD97A", half * .54f);
    }

    /// <summary>Draws the whole castle with its gate at the origin. The cloth of its flags is a separate image because it waves.</summary>
    private static void Draw(Painter p)
    {
        Tower(p, -62, -96, 54, 96, "#3F8FE8");
        Tower(p, 66, -100, 54, 104, "#3F8FE8");
        Keep(p);
        // The wall hides the foot of the keep, and the outer towers that follow hide the ends of
        // the wall, which lie at their centres.
        Wall(p);
        Tower(p, -150, 6, 60, 104, Blue);
        Tower(p, 150, 6, 60, 104, Blue);
        Flag(p, -150, -186, .72f);
        Flag(p, 150, -186, .72f);
        foreach (var x in new[] { -78, 78 })
        {
            p.Toy($"M{x - 14} -70H{x + 14}V-26L{x} -16L{x - 14} -26Z", Blue, 4, 2.5f);
            p.Fill(Star(x, -46, 9), Gold);
        }
    }

    private static void Keep(Painter p)
    {
        p.Toy("M-52 -40V-196H52V-40Z", Walls, 16, 4, 4);
        p.Toy("M-62 -188V-218H-42V-206H-22V-218H-2V-206H18V-218H38V-206H48V-218H62V-188Z", Walls, 8, 4, 4);
        p.Toy("M-50 -212Q-14 -262 0 -300Q14 -262 50 -212Q0 -200 -50 -212Z", Blue, 12, 5, 4);
        p.Bar("M-48 -212Q0 -200 48 -212", Gold, 5, 5);
        p.Line("M-26 -226Q-10 -250 -4 -270", BlueLight, 5, .75f);
        Flag(p, 0, -296, 1.05f);
        p.Toy(Circle(0, -158, 20), Gold, 5, 3, 4);
        p.Place(Treasures.Crown, 0, -157, 25);
        Window(p, -32, -104, 8);
        Window(p, 32, -104, 8);
    }

    private static void Wall(Painter p)
    {
        p.Toy(
            "M-150 0V-84H-134V-74H-116V-84H-98V-74H-80V-84H-62V-74H-44V-84H-26V-74H-8V-84H10V-74H28V-84H46V-74H64V-84H82V-74H100V-84H118V-74H136V-84H150V0Q0 26 -150 0Z",
            Walls, 10, 4, 4);
        foreach (var (x, y, width) in new[] { (-104, -46, 24), (-84, -22, 20), (58, -50, 24), (80, -26, 22), (-66, -58, 16), (52, -14, 18) })
            p.Fill(Round(x, y, width, 8, 3), Shade(Walls, .15f));
        // The gate ends at y 12, just above the curved foot of the wall, which sags to 13 in the
        // middle.
        p.Fill("M-34 12V-34C-34 -70 34 -70 34 -34V12Z", Shade(Walls, .35f), Ink, 4);
        p.Fill("M-25 12V-32C-25 -58 25 -58 25 -32V12Z", Palette.Wood, Ink, 4);
        p.Line("M0 -50V13M-14 -46V12M14 -46V12", Shade(Palette.Wood, .4f), 3);
        p.Dot(-6, -16, 3, Gold);
        p.Dot(6, -16, 3, Gold);
    }
}
