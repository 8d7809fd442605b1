using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Scenery;

/// <summary>The podium for the three best players of a league. The game writes on its steps.</summary>
public static class Podium
{
    private const int Width = 612;
    private const int Height = 312;

    public static Picture Picture => new("winners", Width, Height, p =>
    {
        var frame = Round(2, 2, Width - 4, Height - 4, 17);
        using (p.Inside(frame))
        {
            p.FillGradient(frame, 0, 260, (0, "#6DBFEA"), (1, "#EDF7DC"));
            p.Rays(Width / 2, 126, 460, 18, White, .38f, 5);
            Nature.Cloud(p, 78, 66, .62f);
            Nature.Cloud(p, Width - 78, 84, .66f);
            p.Fill($"M0 236Q{Width / 2} 186 {Width} 236V{Height}H0Z", "#8CBF4D");
            Step(p, Width / 2 - 186, 140, 186, "#CBD5DE");
            Step(p, Width / 2 + 186, 156, 186, "#E0915A");
            Step(p, Width / 2, 106, 204, Gold);
            p.Place(Treasures.Crown, Width / 2, 48, 80);
            foreach (var (x, y, radius) in new[] { (-82, 36, 14), (80, 28, 16), (-56, 84, 9), (62, 86, 10) })
                p.Fill(Star(Width / 2 + x, y, radius, 4, .28f), White);
        }

        p.Line(frame, Ink, 4);
    });

    private static void Step(Painter p, float x, float top, float width, Tone colour)
    {
        var left = x - width / 2;
        p.Fill(Round(left, top, width, Height, 14, 0), Ink);
        p.Fill(Round(left + 4, top + 4, width - 8, Height, 11, 0), Shade(colour, .2f));
        p.Fill(Round(left + 4, top + 4, width - 8, 26, 11, 0), colour);
        p.Line($"M{left + 16} {top + 7.5f}H{left + width - 16}", Light(colour, .7f), 4);
        foreach (var (right, down) in new[] { (.07f, 56), (.74f, 78), (.1f, 118), (.78f, 134) })
            p.Fill(Round(left + right * width, top + down, 34, 9, 4), Shade(colour, .32f));
        p.Toy(Circle(x, top + 4, 30), colour, 6, 3.5f, 4.5f);
    }
}
