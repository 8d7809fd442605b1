using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;

namespace Taloran.Art.Interface.People;

/// <summary>People who appear outside of cards, as whole figures or busts, and the glove that the tutorial points with.</summary>
public static class Figures
{
    public static IEnumerable<Picture> Pictures =>
    [
        Figure("swordsman", Livery.Home, p => p.Swordsman()),
        Figure("archer", Livery.Home, p => p.Archer()),
        Figure("spearman_visitor", Livery.Visitor, p => p.Spearman()),
        Figure("marshal", Livery.Home, p => p.Marshal()),
        Bust("marshal", Livery.Home, p => p.Marshal()),
        Bust("swordsman", Livery.Home, p => p.Swordsman()),
        Bust("unknown", Livery.Home, p => p.Unknown()),
        new("icon_troops", 86, 100, p =>
        {
            using (p.At(-17, 1, .6f))
                new Portraits(p, Livery.Home).HelmetedHead();
        }),
        new("glove", 160, 184, p =>
        {
            using (p.At(40, 20))
                Glove(p);
        }),
        new("ripple", 170, 104, p =>
        {
            foreach (var (radius, width, opacity) in new[] { (30f, 7f, .95f), (54, 5, .6f), (78, 3.5f, .32f) })
                p.Line(Shapes.Ellipse(85, 52, radius, radius * .6f), White, width, opacity);
        }),
    ];

    private static Picture Figure(string name, Livery side, Action<Portraits> draw) =>
        new($"figure_{name}", 216, 288, p =>
        {
            using (p.At(4, 38))
            {
                p.Oval(112, 234, 62, 13, "#1E2E14", .38f);
                draw(new Portraits(p, side, standing: true));
            }
        });

    // The bust can end in a straight line below the chest because it always stands on the frame of a banner or panel.
    private static Picture Bust(string name, Livery side, Action<Portraits> draw) =>
        new($"portrait_{name}", 240, 246, p =>
        {
            using (p.At(25, 30))
                draw(new Portraits(p, side));
        });

    /// <summary>A white glove that points up and slightly to the left. The tip of its finger is near the origin.</summary>
    private static void Glove(Painter p)
    {
        using (p.At(0, 0, 1, -14))
        {
            p.Toy("M-12 120H58L62 154H-16Z", Blue, 6, 3.5f, 5);
            p.Bar("M-12 126H58", Gold, 7, 6);
            p.Toy(
                "M-15 70V15A15 15 0 0 1 15 15V56C20 46 36 46 40 58C48 50 62 54 64 66C74 62 84 70 84 82C86 104 76 118 62 126H-8C-24 114 -34 98 -42 84C-50 70 -38 58 -26 66L-15 78Z",
                "#FFFDF6", 8, 4.5f, 5, "#D9CFE0", White);
            p.Line("M15 56V78M40 60V80M64 68V84", Ink, 4.5f);
            p.Line("M-6 16V50", White, 5);
        }
    }
}
