using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Scenery;

/// <summary>Plants, rocks, fences and clouds. Each is drawn at the given point.</summary>
public static class Nature
{
    public static void Cloud(Painter p, float x, float y, float scale, float opacity = 1)
    {
        const string shape = "M-70 20C-96 20 -96 -12 -66 -12C-64 -40 -22 -48 -8 -26C8 -52 56 -44 52 -12C84 -14 86 20 60 20Z";
        using (p.Layer(null, opacity))
        using (p.At(x, y, scale))
        {
            p.Fill(shape, "#D4ECF2");
            using (p.Inside(shape))
            using (p.At(0, -9))
                p.Fill(shape, White);
        }
    }

    public static void Tree(Painter p, float x, float y, float scale, Tone leaves)
    {
        using (p.At(x, y, scale))
        {
            Trunk(p);
            p.Toy("M-34 -26C-44 -50 -24 -64 -18 -66C-14 -90 22 -90 24 -66C46 -58 44 -22 22 -16C8 -6 -24 -4 -34 -26Z", leaves, 8, 4);
            p.Line("M-20 -52q5 -14 16 -16", Light(leaves, .5f), 4, .8f);
        }
    }

    public static void Fir(Painter p, float x, float y, float scale, Tone needles)
    {
        using (p.At(x, y, scale))
        {
            Trunk(p);
            p.Toy("M0 -92L26 -44H16L34 -12H-34L-16 -44H-26Z", needles, 7, 3);
        }
    }

    /// <summary>A thorny hedge with berries.</summary>
    public static void Bramble(Painter p, float x, float y, float scale, bool mirrored)
    {
        using (p.Stretched(x, y, mirrored ? -scale : scale, scale))
        {
            p.Toy("M-70 20C-84 -18 -58 -40 -36 -38C-26 -64 20 -62 28 -38C54 -42 80 -12 66 20Z", "#4E9152", 8, 4);
            p.Line("M-60 6C-36 -34 10 -36 40 -8M-20 14C0 -14 40 -16 58 6", "#2F6B3C", 4.5f);
            foreach (var (berryX, berryY, colour) in new[] { (-40, -12, "#7A3C9E"), (-8, -34, "#D9395A"), (26, -18, "#7A3C9E"), (-16, 0, "#D9395A"), (46, 4, "#7A3C9E") })
                p.Toy(Circle(berryX, berryY, 7), colour, 2, 1.5f, 2.8f);
        }
    }

    public static void Rock(Painter p, float x, float y, float scale, Tone? colour = null)
    {
        using (p.At(x, y, scale))
        {
            p.Oval(6, 6, 24, 6, Ink, .2f);
            p.Toy("M-20 6C-26 -6 -14 -18 0 -18C16 -18 24 -6 18 6Z", colour ?? Stone, 5, 2.5f, 3);
        }
    }

    public static void Tuft(Painter p, float x, float y, Tone colour) =>
        p.Line($"M{x} {y}l-5 -11M{x + 5} {y}l1 -14M{x + 10} {y}l6 -10", colour, 3.5f);

    public static void Flower(Painter p, float x, float y, Tone colour)
    {
        for (var turn = 0; turn < 360; turn += 72)
        {
            var (leafX, leafY) = Polar(x, y, 4.5f, turn);
            p.Oval(leafX, leafY, 3.6f, 3.2f, colour);
        }

        p.Dot(x, y, 2.5f, "#F2A13A");
    }

    public static void Fence(Painter p, float x, float y, int posts, float pitch)
    {
        var length = (posts - 1) * pitch;
        for (var i = 0; i < posts; i++)
            p.Toy(Round(x + i * pitch, y - 34 + i * 3, 9, 34, 4), "#B27A47", 2, 1.5f, 3);
        p.Bar($"M{x} {y - 24}l{length + 14} {posts * 3 - 1}M{x} {y - 12}l{length + 14} {posts * 3 - 1}", "#C98F52", 4, 5);
    }

    private static void Trunk(Painter p)
    {
        p.Oval(8, 3, 30, 9, "#2E4A1E", .35f);
        p.Toy("M-6 -14H6L8 4H-8Z", Palette.Wood, 3, 1.5f, 3);
    }
}
