using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Simple signs. Each is drawn around the origin, up to about 100 wide.</summary>
public static class Signs
{
    public static void Plus(Painter p) => p.Line("M-22 0H22M0 -22V22", White, 15);

    /// <summary>A large plus sign with an outline.</summary>
    public static void And(Painter p) => p.Bar("M-34 0H34M0 -34V34", White, 19, 19);

    public static void Cross(Painter p) => p.Bar("M-22 -22L22 22M22 -22L-22 22", White, 13, 13);

    public static void Check(Painter p) => p.Bar("M-28 2L-8 24L30 -22", White, 14, 13);

    public static void Info(Painter p) => Letter(p, "i", 84, 14);

    public static void Question(Painter p) => Letter(p, "?", 100, 17);

    private static void Letter(Painter p, string letter, float size, float ink)
    {
        var shape = Painter.GetTextOutline(letter, 0, 0, size);
        p.Line(shape, Ink, ink);
        p.Fill(shape, White);
    }

    public static void Forward(Painter p) => p.Toy("M-24 -34L36 0L-24 34Z", White, 4, 0, 6);

    public static void Back(Painter p) => p.Toy("M24 -34L-36 0L24 34Z", White, 4, 0, 6);

    public static void Rise(Painter p) => p.Toy("M0 -44L42 2H20V42H-20V2H-42Z", "#7FE05A", 6, 4, 6);

    public static void Fall(Painter p) => p.Toy("M0 44L42 -2H20V-42H-20V-2H-42Z", "#F0604A", 6, 4, 6);

    /// <summary>Shows one chevron per tier.</summary>
    public static void Tier(Painter p, int tier)
    {
        var width = 16 * tier + 14;
        p.Fill(Round(-width / 2f, -14, width, 28, 10), Ink);
        p.Fill(Round(-width / 2f + 3, -11, width - 6, 22, 7.5f), "#4A3020");
        for (var i = 0; i < tier; i++)
            p.Line($"M{8.5f - width / 2f + i * 16} 4l6.5 -8l6.5 8", Gold, 5);
    }

    /// <summary>Four bars that show the quality of a connection. They are white so that the game can colour them.</summary>
    public static void Connection(Painter p)
    {
        for (var i = 0; i < 4; i++)
            p.Fill(Round(-43 + i * 23, 18 - i * 17, 17, 20 + i * 17, 5), White);
    }
}
