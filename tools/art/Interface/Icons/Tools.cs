/*
 * Draws the icons of functions such as settings, sound and mail. Shapes are layered from back to
 * front, and tilted icons are drawn upright inside a p.At scope that turns them as a whole. Two
 * helpers create variants: the private Lock takes the colour of the body, and Off wraps another
 * icon's delegate. Several icons are mostly white with an ink outline.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Icons for everyday functions. Each is drawn around the origin, about 100 wide.</summary>
public static class Tools
{
    /// <summary>
    /// Fixes the colour, which leaves the single parameter that an Action&lt;Painter&gt; needs. The
    /// overload with a colour does not fit that delegate.
    /// </summary>
    public static void Lock(Painter p) => Lock(p, Gold);

    public static void SteelLock(Painter p) => Lock(p, Steel);

    public static void Settings(Painter p)
    {
        // Each corner is an angle from the middle of its tooth and a radius. The first tooth has
        // its corners at 8.5, 13.5, 31.5 and 36.5 degrees, and the next begins at 53.5, which
        // leaves a gap of 17. The points must stay in this order, or the outline crosses itself.
        // The 22.5 is half of the 45 degrees between teeth; a different number of teeth changes
        // both.
        var teeth = from tooth in Enumerable.Range(0, 8)
                    from corner in new[] { (-14, 33), (-9, 46), (9, 46), (14, 33) }
                    select Polar(0, 0, corner.Item2, tooth * 45 + corner.Item1 + 22.5f);
        p.Toy(Polygon(teeth), "#CBD5DE", 6, 4, 6);
        p.Fill(Circle(0, 0, 15), "#5A6674", Ink, 6);
    }

    public static void News(Painter p)
    {
        p.Toy("M-40 -26C-40 -40 -20 -40 -20 -26H36V26C36 40 18 40 18 28H-34C-40 28 -40 20 -40 14Z", Parchment, 5, 3, 6);
        p.Line("M-24 -10H22M-24 4H22M-24 17H8", "#B98B54", 6);
    }

    public static void Music(Painter p)
    {
        p.Bar("M-18 30V-32L30 -40V22", White, 7, 8);
        p.Toy(Ellipse(-27, 30, 13, 10), White, 2, 0, 5);
        p.Toy(Ellipse(21, 22, 13, 10), White, 2, 0, 5);
    }

    public static void Sound(Painter p)
    {
        p.Toy("M-42 -16H-22L4 -38V38L-22 16H-42Z", White, 4, 0, 6);
        p.Bar("M18 -16Q28 0 18 16M30 -28Q48 0 30 28", White, 7, 8);
    }

    /// <summary>Returns a crossed-out version of an icon.</summary>
    public static Action<Painter> Off(Action<Painter> sign) => p =>
    {
        // The icon comes first, so that the bar crosses over it. Nothing is drawn until the
        // returned action runs.
        sign(p);
        p.Bar("M-38 38L38 -38", "#F0604A", 9, 9);
    };

    public static void Account(Painter p)
    {
        p.Toy("M-40 42C-40 14 -24 4 0 4C24 4 40 14 40 42Z", White, 5, 0, 6);
        p.Toy(Circle(0, -20, 21), White, 5, 0, 6);
    }

    /// <summary>Two links of a chain.</summary>
    public static void Link(Painter p)
    {
        using (p.At(0, 0, 1, -40))
        {
            p.Bar(Round(-46, -14, 50, 28, 14), "#CBD5DE", 10, 9);
            // Lies over the first link where the two overlap, between about -4 and 4.
            p.Bar(Round(-4, -14, 50, 28, 14), White, 10, 9);
            p.Line("M-20 -14H-10", "#CBD5DE", 10);
        }
    }

    public static void Mail(Painter p)
    {
        p.Toy(Round(-44, -30, 88, 60, 8), Parchment, 5, 3, 6);
        p.Line("M-40 -26L0 8L40 -26", Ink, 6);
        p.Toy(Circle(0, 10, 12), "#E5483A", 3, 2, 5);
    }

    public static void Message(Painter p)
    {
        p.Toy("M-30 -36H30C40 -36 46 -30 46 -20V8C46 18 40 24 30 24H4L-22 44L-18 24H-30C-40 24 -46 18 -46 8V-20C-46 -30 -40 -36 -30 -36Z", White, 5, 0, 6);
        // Three dots, at -20, 0 and 20. The bound is inclusive, which gives the last one.
        for (var x = -20; x <= 20; x += 20)
            p.Dot(x, -6, 6.5f, "#4A2E1C");
    }

    /// <summary>The flag of a rally point, which sends arriving troops on to another terrain.</summary>
    public static void Rally(Painter p)
    {
        p.Toy(Ellipse(-16, 38, 20, 9), Stone, 4, 2, 5);
        p.Bar("M-16 36V-40", "#A8693A", 6);
        p.Toy("M-12 -42C8 -52 22 -32 46 -42L38 -22L46 -2C22 8 8 -12 -12 -2Z", BlueLight, 6, 3.5f, 6);
    }

    public static void Surrender(Painter p)
    {
        using (p.At(-4, 0, 1, 12))
        {
            // The pole and flag share one scope, so they tilt by 12 together and the flag stays
            // attached.
            p.Bar("M-24 42V-42", "#A8693A", 6);
            p.Toy("M-20 -42C0 -52 16 -32 42 -42L36 -20L42 2C16 12 0 -8 -20 2Z", "#FBF7EE", 6, 0, 6);
        }
    }

    public static void Pencil(Painter p)
    {
        using (p.At(0, 0, 1, 45))
        {
            p.Toy("M-11 -40H11V26L0 46L-11 26Z", Gold, 5, 3, 6);
            // Repaints the pointed end of the body, from 26 down to the tip at 46, as bare wood.
            // The eraser then covers the other end.
            p.Fill("M-11 26H11L0 46Z", "#F3E1BA", Ink, 5);
            p.Toy(Round(-11, -48, 22, 18, 5), "#F0604A", 4, 2, 6);
        }
    }

    private static void Lock(Painter p, Tone colour)
    {
        // The shackle comes first because its ends reach down to -4, past the top of the body at
        // -8, which hides them.
        p.Bar("M-19 -4V-18C-19 -44 19 -44 19 -18V-4", Steel, 10, 12);
        p.Toy(Round(-32, -8, 64, 50, 12), colour, 7, 4, 6);
        p.Line("M0 12V24", Ink, 10);
        p.Oval(0, 10, 7, 7, Ink);
    }
}
