/*
 * Draws each attribute's icon with a Painter, from back to front, so the order of calls decides
 * what covers what. Coordinates grow to the right and downwards, and colours given as text become
 * Tones implicitly.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Icons for the attributes of cards. Each is drawn around the origin, about 100 wide.</summary>
public static class Attributes
{
    public static void Health(Painter p)
    {
        p.Toy("M0 42C-30 20 -46 4 -46 -16C-46 -44 -10 -46 0 -20C10 -46 46 -44 46 -16C46 4 30 20 0 42Z", "#F0524A", 8, 4, 6);
        p.Line("M-32 -18C-31 -28 -24 -32 -17 -31", "#FFD0C4", 7);
    }

    public static void Speed(Painter p)
    {
        p.Toy("M-22 -42H12V0C26 8 44 10 44 28V36H-26V4Z", "#A8693A", 7, 4, 6);
        p.Toy("M-28 -46H18V-30H-28Z", Parchment, 4, 2, 5);
        p.Line("M-26 36H44", Ink, 11);
        p.Line("M-44 -18H-32M-48 0H-32M-42 18H-32", White, 7);
    }

    public static void Damage(Painter p)
    {
        // The sword's origin is its guard, so it is moved to the lower left before turning. The
        // tip then lands near (31, -38), which roughly centres the tilted sword.
        using (p.At(-19, 26, 1.05f, 38))
            Arms.Sword(p, 78);
    }

    public static void Area(Painter p)
    {
        p.Toy(Star(0, 0, 47, 9, .6f, -80), "#FF8A2A", 6, 4, 6);
        // Both stars share their points and turn, so their tips align. The radius of 25 stays
        // within the outer notches at 47 * .6 = 28.2.
        p.Fill(Star(0, 0, 25, 9, .6f, -80), "#FFE27A");
        p.Oval(0, 0, 8, 8, White);
    }

    public static void Range(Painter p)
    {
        p.Bar("M-30 -34C22 -44 44 -22 34 30", "#C27C42", 7, 10);
        // The string ends where the bow does, so the two paths must change together.
        p.Bar("M-30 -34L34 30", "#F3EBD8", 3, 4);
        p.Bar("M-34 38L30 -26", "#F8EACB", 5, 8);
        p.Toy("M42 -38L14 -30L34 -10Z", Steel, 3, 2, 5);
    }

    public static void Clock(Painter p)
    {
        p.Toy(Circle(0, 2, 42), "#F8EACB", 7, 4, 7, dark: "#D9BE8E");
        p.Line("M0 -20V4L16 14", Ink, 8);
        p.Oval(0, 3, 5, 5, Ink);
        p.Toy(Round(-9, -50, 18, 11, 4), Gold, 3, 2, 5);
    }

    public static void Units(Painter p)
    {
        p.Toy("M6 36L28 -26L48 36Z", "#D9B06A", 6, 3, 6);
        p.Toy("M-48 38L-12 -38L26 38Z", Blue, 7, 4, 6);
        p.Fill("M-22 38L-12 2L-1 38Z", Ink);
        p.Line("M-12 -38V-50", Ink, 6);
    }

    public static void Target(Painter p)
    {
        p.Fill(Circle(0, 0, 44), White);
        p.Fill(Circle(0, 0, 34), "#E5483A");
        p.Fill(Circle(0, 0, 22), White);
        p.Fill(Circle(0, 0, 11), "#E5483A");
        // The outline comes after the discs, which would otherwise cover its inner half.
        p.Line(Circle(0, 0, 44), Ink, 6);
        p.Line("M0 -50V-34M0 50V34M-50 0H-34M50 0H34", Ink, 9);
    }

    public static void Special(Painter p)
    {
        // A star's lower points reach only 37 below its centre while the top reaches 46, so moving
        // it down by 3 balances it.
        p.Toy(Star(0, 3, 46), Gold, 7, 4, 6);
    }
}
