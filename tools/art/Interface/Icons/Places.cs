/*
 * Draws the icons of screens from path strings, with back layers first. Ranking and Swords borrow
 * drawings from Treasures and Arms, and place them through p.At, whose scope must end before
 * anything is drawn in the icon's own coordinates again. IconPictures passes these methods on as
 * delegates, so each needs to keep the signature of Action<Painter>.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Icons for the buttons that lead to other screens. Each is drawn around the origin, about 100 wide.</summary>
public static class Places
{
    public static void Home(Painter p)
    {
        p.Toy("M-46 40V-8H-34V0H-24V-8H-14V-30H-22V-44H-11V-37H-5V-44H5V-37H11V-44H22V-30H14V-8H24V0H34V-8H46V40Z", "#F4EDE0", 6, 3.5f, 6);
        p.Fill("M-11 40V20C-11 5 11 5 11 20V40Z", BlueDark, Ink, 5);
        p.Line("M0 -44V-56", Ink, 5);
    }

    public static void Army(Painter p)
    {
        p.Toy("M-36 36C-44 -20 -26 -40 0 -40C26 -40 44 -20 36 36H14V2H-14V36Z", "#D5DEE6", 7, 4, 6);
        p.Line("M-34 -4H-14M34 -4H14", Ink, 6);
        p.Toy("M-6 -38H6V8H-6Z", Gold, 2, 1, 5);
        p.Toy("M-2 -40C-14 -54 6 -62 24 -54C18 -50 18 -42 8 -38Z", Blue, 3, 2, 5);
    }

    public static void Store(Painter p)
    {
        p.Toy("M-36 -4H36V40H-36Z", "#B9793F", 5, 3, 6);
        p.Fill("M-20 40V16H8V40Z", Ink);
        p.Fill("M-14 40V20H2V40Z", "#F8EACB");
        // Five strips of 18 span -45 to 45, beyond the walls at 36. An odd number makes both outer
        // strips red.
        for (var i = 0; i < 5; i++)
        {
            var x = -45 + i * 18;
            p.Fill($"M{x} -38H{x + 18}V-4C{x + 18} 8 {x} 8 {x} -4Z", i % 2 == 0 ? "#E5483A" : White, Ink, 5);
        }
    }

    public static void Practice(Painter p)
    {
        p.Bar("M0 8V44M-20 44H20", "#8A5A33", 7, 8);
        p.Bar("M-40 -4H40", "#D9B06A", 9, 8);
        p.Toy("M-20 -14H20L16 26H-16Z", "#D9B06A", 5, 3, 6);
        p.Toy(Circle(0, -28, 18), "#E6C58C", 5, 3, 6);
        p.Fill(Circle(0, 5, 9), White, "#E5483A", 5);
    }

    public static void Ranking(Painter p)
    {
        p.Toy("M-46 8H-16V40H-46Z", "#CBD5DE", 4, 3, 5);
        p.Toy("M16 16H46V40H16Z", "#D98C4A", 4, 3, 5);
        // The middle step comes after its neighbours because it overlaps them by 2 on each side,
        // with edges at 18 against 16.
        p.Toy("M-18 -8H18V40H-18Z", Gold, 5, 3, 6);
        using (p.At(0, -30, .46f))
            Treasures.Crown(p);
        var first = Painter.GetTextOutline("1", 0, 18, 30);
        // The stroke is centred on the outline and the fill then hides its inner half, which
        // leaves a rim of about 3.5. In reverse order, the ink would eat into the thin digit.
        p.Line(first, Ink, 7);
        p.Fill(first, White);
    }

    public static void Swords(Painter p)
    {
        using (p.At(-22, 26, .82f, 42))
            Arms.Sword(p, 84);
        // Mirrors the first sword in position and angle. As it is drawn second, it lies on top at
        // the crossing.
        using (p.At(22, 26, .82f, -42))
            Arms.Sword(p, 84);
    }
}
