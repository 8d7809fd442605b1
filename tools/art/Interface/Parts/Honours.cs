using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Shields, medals and banners for arenas, battles and their results.</summary>
public static class Honours
{
    private const string Shield = "M-46 -52Q0 -66 46 -52V0C46 34 22 52 0 62C-22 52 -46 34 -46 0Z";
    private const string Field = "M-34 -42Q0 -53 34 -42V0C34 26 16 40 0 48C-16 40 -34 26 -34 0Z";

    public static IEnumerable<Picture> Pictures =>
    [
        Picture.Centred("badge_arena_passed", 104, 132, p => Badge(p, Gold, Blue)),
        Picture.Centred("badge_arena", 124, 158, p => Badge(p, Gold, Block.Orange.Face), 1.2f),
        Picture.Centred("badge_arena_locked", 104, 132, p => Badge(p, "#A8A4AE", "#77737F", lockedBy: Tools.SteelLock)),
        new("badge_done", 38, 38, p =>
        {
            p.Toy(Circle(19, 19, 16.5f), Green, 3, 2);
            p.Place(Signs.Check, 19, 19, 22);
        }),
        Picture.Centred("emblem_victory", 260, 250, p => Emblem(p, Gold, Blue, Treasures.Crown)),
        Picture.Centred("emblem_defeat", 260, 250, p => Emblem(p, "#B9B2A6", Red, Crack)),
        Picture.Centred("emblem_draw", 260, 250, p => Emblem(p, Steel, "#7C8FA6", Balance)),
        Picture.Centred("emblem_level", 260, 250, Level),
        Picture.Centred("medal", 232, 232, Medal),
        Banner("banner_home", Blue, Gold, 1),
        Banner("banner_visitor", Red, Gold, -1),
        Banner("banner_unknown", "#7C7A88", "#B9B2A6", -1),
        new("pennant", 152, 130, Pennant, new Borders(28, 28, 28, 40)),
    ];

    /// <summary>A shield with a crown on it, centred on the origin. It fits into 104 by 132.</summary>
    public static void CrownedShield(Painter p)
    {
        Badge(p, Gold, Blue);
        p.Place(Treasures.Crown, 0, -2, 50);
    }

    private static void Badge(Painter p, Tone rim, Tone field, Action<Painter>? lockedBy = null)
    {
        p.Toy(Shield, rim, 6, 4, 4.5f);
        p.Toy(Field, field, 7, 3, 4);
        if (lockedBy != null)
            p.Place(lockedBy, 0, -2, 50);
    }

    /// <summary>Crossed swords behind a shield. The ribbon with the result of the battle covers the lower end.</summary>
    private static void Emblem(Painter p, Tone rim, Tone field, Action<Painter> sign)
    {
        using (p.At(0, -28, 2.6f))
        using (p.ThinLines(.65f))
            Places.Swords(p);
        using (p.At(0, 4))
        {
            Badge(p, rim, field);
            p.Place(sign, 0, -2, 50);
        }
    }

    /// <summary>The star that shows a level, with a gold rim. The game writes the number on it.</summary>
    private static void Level(Painter p)
    {
        p.Toy(Star(0, 12, 122, 5, .6f), Gold, 9, 5, 7, "#D8891C", "#FFF0B0");
        p.Toy(Star(0, 12, 96, 5, .6f), "#4FA8F5", 9, 5, 5, "#2563B8", "#BFE4FF");
    }

    private static void Crack(Painter p) => p.Line("M14 -84L-14 -40L16 -10L-12 26L6 66", Ink, 9);

    private static void Balance(Painter p) => p.Bar("M-34 -16H34M-34 16H34", White, 14, 12);

    /// <summary>The disc behind the crossed swords, shown while the game searches for an opponent.</summary>
    private static void Medal(Painter p)
    {
        p.Fill(Circle(0, 0, 112), Ink);
        p.Toy(Circle(0, 0, 107), Gold, 8, 4.5f, 0, "#D8891C", "#FFF0B0");
        p.Fill(Circle(0, 0, 87.5f), Ink);
        var field = Circle(0, 0, 83.5f);
        p.Toy(field, "#3B4F86", 7, 3.4f, 0, light: "#6E86C9");
        using (p.Inside(field))
            p.Rays(0, 0, 112, 12, White, .1f, 4);
        for (var turn = 0; turn < 360; turn += 30)
        {
            var (x, y) = Polar(0, 0, 98, turn);
            p.Dot(x, y, 5.5f, Ink);
            p.Dot(x, y, 3.6f, "#C8871B");
        }
    }

    /// <summary>One player's banner. Its tip points right if the direction is 1, and left if it is -1.</summary>
    private static Picture Banner(string name, Tone cloth, Tone rim, int direction) =>
        new(name, 130, 200, p =>
        {
            using (p.Stretched(direction > 0 ? 0 : 130, 0, direction, 1))
            {
                p.Fill("M-10 4.5H82L125 100L82 195.5H-10Z", rim, Ink, 9);
                p.Fill("M-10 13H78L113 100L78 187H-10Z", Ink);
                const string inner = "M-10 17H75L108 100L75 183H-10Z";
                using (p.Inside(inner))
                {
                    p.Fill(inner, Shade(cloth, .32f));
                    using (p.At(0, -9))
                        p.Fill(inner, cloth);
                    p.Fill(Box(-10, 0, 140, 88), White, .13f);
                }

                p.Line("M-10 7H80", Light(rim, .6f), 3.5f);
            }
        }, direction > 0 ? new Borders(20, 0, 100, 0) : new Borders(100, 0, 20, 0));

    /// <summary>A cloth with two points that hangs from a rod.</summary>
    private static void Pennant(Painter p)
    {
        p.Toy("M10 10H142V110L109 126L76 110L43 126L10 110Z", Parchment, 5, 4, 4.5f);
        p.Line("M21 14V102M131 14V102", "#D8A23A", 5);
        p.Bar("M8 8H144", Gold, 7);
        p.Line("M10 6H142", "#FFF0B0", 2.5f);
    }
}
