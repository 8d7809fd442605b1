/*
 * Paints the picture of an arena from a few colours and four drawing callbacks. All lists the
 * arenas, and Picture wraps the painting of one in a delegate that runs when the image is drawn.
 * That delegate works from back to front: sky, hills, ground, props, towers, stands, track,
 * fighters and at last the foreground, so moving a step changes what covers what. Fighter hands
 * the Home and Visitor callbacks a Portraits object in the colours of their side. The painters at
 * the end are the props and foregrounds that the entries of All refer to.
 */
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.People;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;
using static Taloran.Art.Interface.Scenery.Nature;

namespace Taloran.Art.Interface.Scenery;

/// <summary>The painting of an arena: fighters of both sides meet in front of their towers and supporters.</summary>
/// <param name="Sky">The colours from the zenith to the horizon.</param>
/// <param name="Props">Draws the scenery that only this arena has, behind the fighters.</param>
/// <param name="Front">Draws what is in front of the fighters, mostly in the lower corners.</param>
public sealed record Arena(
    string Name, Tone[] Sky, Tone Hills, Tone Ground, Tone Track, Action<Portraits> Home, Action<Portraits> Visitor, Action<Painter> Props, Action<Painter> Front)
{
    private const int Width = 636;
    private const int Height = 424;
    private const int Horizon = 212;

    /// <summary>
    /// Picture calls the callbacks without a null check, so an arena without props passes an empty
    /// one, as brambles does. In frost both sides show the same figure, which only the livery tells
    /// apart.
    /// </summary>
    public static readonly Arena[] All =
    [
        new("fords", ["#62BDE9", "#C9EADF", "#FFF3CB"], "#A9CF93", "#8CBF4D", "#E2C68C", p => p.Swordsman(), p => p.Archer(), Fords, Reeds),
        new("roads", ["#5FB2E6", "#CFE9E6", "#FFE9B8"], "#B9CF86", "#A3C556", "#E6CB92", p => p.Archer(), p => p.Swordsman(), Signpost, Haystacks),
        new("brambles", ["#69C0EA", "#C9EADF", "#FFF3CB"], "#A9CF93", "#8CBF4D", "#E2C68C", p => p.Swordsman(), p => p.Spearman(), _ => { }, Brambles),
        new("autumn", ["#6FA9D8", "#F3D9B0", "#FFDF9E"], "#D9A65A", "#C9A648", "#D9B985", p => p.Sapper(), p => p.Shieldbearer(), AutumnTrees, Pumpkins),
        new("frost", ["#4F8FCB", "#BFE0F2", "#F4F1FF"], "#BCD6EA", "#E6F1F8", "#C3D3E2", p => p.Champion(), p => p.Champion(), SnowFirs, Drifts),
    ];

    public Picture Picture => new($"arena_{Name}", Width, Height, p =>
    {
        // The gradient ends at y 252. The points of the ground's edge go down to 232 at most, so
        // the sky does not run out above the land.
        p.FillGradient(Box(0, 0, Width, Height), 0, Horizon + 40, (0, Sky[0]), (.6f, Sky[1]), (1, Sky[2]));
        p.Glow(60, 40, 230, "#FFF6C0", .95f);
        p.Rays(40, 20, 640, 22, "#FFFBE0", .25f, 3, .45f);
        Cloud(p, 170, 64, .72f);
        Cloud(p, 500, 46, .8f);
        Cloud(p, 610, 104, .5f);
        p.Fill(Ridge(Height, (0, Horizon - 4), (90, Horizon - 46), (190, Horizon - 30), (270, Horizon - 10), (370, Horizon - 52), (470, Horizon - 30), (560, Horizon - 42), (Width, Horizon - 14)), Hills);
        p.Fill(Ridge(Height, (0, Horizon + 20), (130, Horizon - 6), (340, Horizon + 12), (500, Horizon - 8), (Width, Horizon + 18)), Ground);
        Props(p);
        Castle.Tower(p, 82, Horizon + 52, 48, 80, Blue);
        // The pole has to start on the roof. The tower stands at y 264 with its eaves 94 higher
        // and the tip another 76.8 above them, so the tip is at about 93 and the pole's foot, at
        // 100, overlaps it.
        Castle.Flag(p, 82, Horizon - 112, .8f, Gold);
        Castle.Tower(p, Width - 82, Horizon + 52, 48, 80, Red);
        Castle.Flag(p, Width - 82, Horizon - 112, .8f, Gold);
        Stand(p, Width / 2 - 150, Blue);
        Stand(p, Width / 2 + 150, Red);
        // The larger, darker field remains visible as a border around the inset one.
        p.Fill(Field(0), Shade(Track, .12f), Shade(Track, .3f), 7);
        p.Fill(Field(8), Track);
        Fighter(p, Width / 2 - 150, Livery.Home, Home);
        // The odd 2 makes the pair symmetrical. The middle of a figure is 100 * .74 = 74 units
        // from its left edge, so the fighters stand at 168 + 74 = 242 and 320 + 74 = 394, both 76
        // from the middle of the picture.
        Fighter(p, Width / 2 + 2, Livery.Visitor, Visitor);
        Front(p);
    });

    /// <summary>
    /// The lower corners move in 1.8 times as far as the upper ones, which makes the border wider
    /// towards the viewer: an inset of 8 gives 8 units at the top and 14.4 at the bottom. The lower
    /// edge at 434 is outside the picture, so its outline does not show.
    /// </summary>
    private static string Field(float inset) =>
        $"M{178 + inset} {Horizon + 64 + inset * .5f}Q318 {Horizon + 42 + inset * .5f} {458 - inset} {Horizon + 64 + inset * .5f}L{546 - inset * 1.8f} 434H{90 + inset * 1.8f}Z";

    private static void Fighter(Painter p, float x, Livery side, Action<Portraits> draw)
    {
        using (p.At(x, Horizon + 20, .74f))
        {
            // The shadow is centred on y 234, where the boots of a standing figure end, and is
            // painted first so that the figure stands on it.
            p.Oval(112, 234, 62, 13, "#1E2E14", .38f);
            draw(new Portraits(p, side, standing: true));
        }
    }

    /// <summary>A stand with spectators, under an awning in the colour of their side.</summary>
    private static void Stand(Painter p, float x, Tone side)
    {
        Tone linen = "#FFF4DC";
        Tone[] skins = ["#F6C293", "#E0A06C", "#9C643F"];
        Tone[] coats = [side, linen, Gold];
        using var at = p.At(x, Horizon + 54, .78f);
        p.Toy(Box(-76, -44, 152, 44), "#B27A47", 6, 3);
        // Six spectators sit 23 units apart, every second one 4 units lower. Skins and coats
        // repeat after three, so the lists must keep at least three entries.
        for (var i = 0; i < 6; i++)
        {
            var (seat, row) = (-58 + i * 23, i % 2 * 4);
            p.Fill(Circle(seat, row - 50, 9), skins[i % 3], Ink, 3);
            p.Fill($"M{seat - 9} {row - 38}q9 -9 18 0v10h-18Z", coats[i % 3], Ink, 3);
        }

        // The front boards come after the spectators and hide the lower ends of those who sit
        // lower, whose bodies reach y -24.
        p.Toy(Box(-76, -26, 152, 30), "#C98F52", 5, 3);
        for (var i = 0; i < 4; i++)
            p.Toy($"M{-64 + i * 32} -20h20v18l-10 7l-10 -7Z", i % 2 == 0 ? side : linen, 2, 1.5f, 2.6f);
        p.Bar("M-80 0V-96M80 0V-96", "#B27A47", 5, 5);
        // The awning comes last because it hides the tops of the poles, which end at y -96 inside
        // its strips.
        for (var i = 0; i < 6; i++)
            p.Fill($"M{-90 + i * 30} -104h30v20a15 13 0 0 1 -30 0Z", i % 2 == 0 ? side : linen, Ink, 3.5f);
    }

    private static void Fords(Painter p)
    {
        // The river runs 10 units past both sides of the picture to keep the outline of its ends
        // out of sight. As a prop it is painted before the track, which then crosses it.
        const string river = "M-10 300C80 268 170 300 318 286C470 272 560 300 646 272V316C560 344 470 320 318 332C170 346 80 318 -10 346Z";
        p.Fill(river, "#4FB7C8", "#6C9E38", 7);
        p.Line("M20 306q40 -14 80 -4M540 300q40 -2 76 -12M130 326q30 6 50 2M470 306q30 -4 44 0", "#BDEBF0", 4.5f, .85f);
    }

    private static void Reeds(Painter p)
    {
        foreach (var x in new[] { 14, 34, 56, 582, 604, 626 })
        {
            // The remainder varies the height without random numbers, so the picture is the same
            // every time: x 14 gives a stem top at 352, x 34 gives 382. The head uses the same
            // term to stay on its stem.
            p.Bar($"M{x} 430V{352 + x % 7 * 5}", "#6FAF5B", 4, 5);
            p.Toy(Round(x - 6, 340 + x % 7 * 5, 12, 32, 6), "#8A5A33", 3, 2, 3);
        }

        Rock(p, 90, 416, 1.2f);
        Rock(p, 546, 418, 1.1f);
    }

    private static void Signpost(Painter p)
    {
        p.Bar("M318 262V150", "#A8693A", 8);
        p.Toy("M322 158H372L386 170L372 182H322Z", "#C98F52", 4, 2);
        p.Toy("M314 188H264L250 200L264 212H314Z", "#C98F52", 4, 2);
    }

    private static void Haystacks(Painter p)
    {
        foreach (var (x, scale) in new[] { (52, 1.1f), (586, 1.1f) })
        {
            using (p.At(x, 412, scale))
            {
                p.Toy("M-52 16C-56 -20 -34 -54 0 -56C34 -54 56 -20 52 16Z", "#F0BE4A", 9, 4);
                p.Line("M-30 6Q-26 -22 -10 -38M0 10V-26M28 6Q26 -20 12 -36", "#C88F28", 4);
            }
        }
    }

    private static void Brambles(Painter p)
    {
        foreach (var (x, y, scale) in new[] { (34, 416, 1.05f), (602, 416, 1.05f), (120, 440, .8f), (516, 440, .8f) })
            Bramble(p, x, y, scale, x > 318);
    }

    private static void AutumnTrees(Painter p)
    {
        foreach (var (x, y, scale, leaves) in new[] { (22, 250, .9f, "#E0752F"), (140, 236, .7f, "#D9512F"), (500, 236, .7f, "#F2A13A"), (614, 250, .9f, "#D9512F"), (318, 226, .6f, "#F2A13A") })
            Tree(p, x, y, scale, leaves);
    }

    private static void Pumpkins(Painter p)
    {
        foreach (var (x, y, scale) in new[] { (40, 404, 1.1f), (96, 418, .7f), (596, 404, 1.1f), (540, 418, .7f) })
        {
            using (p.At(x, y, scale))
            {
                p.Toy("M0 -30C-14 -40 -46 -32 -44 -4C-42 20 -16 22 0 16C16 22 42 20 44 -4C46 -32 14 -40 0 -30Z", "#F58B22", 8, 4);
                p.Line("M-16 -26C-26 -10 -24 8 -14 14M16 -26C26 -10 24 8 14 14", "#B85A12", 4);
                p.Bar("M0 -30q0 -12 10 -16", "#5E8E31", 6, 5);
            }
        }
    }

    private static void SnowFirs(Painter p)
    {
        foreach (var (x, y, scale) in new[] { (20, 250, .9f), (142, 236, .7f), (494, 236, .7f), (616, 250, .9f), (300, 226, .55f), (338, 228, .6f) })
        {
            Fir(p, x, y, scale, "#5B93A6");
            // The snow uses the same position and scale as the tree below it, and its path has to
            // match the shape that Fir paints.
            using (p.At(x, y, scale))
                p.Fill("M0 -90L13 -66Q6 -58 0 -64Q-6 -58 -13 -66ZM-24 -46L-14 -58Q0 -44 14 -58L24 -46Q12 -38 0 -44Q-12 -38 -24 -46Z", White);
        }
    }

    private static void Drifts(Painter p)
    {
        p.Toy("M-10 434C0 380 60 372 96 396C124 400 150 420 156 434Z", White, 9, 0, dark: "#BCD0E6");
        p.Toy("M646 434C636 380 576 372 540 396C512 400 486 420 480 434Z", White, 9, 0, dark: "#BCD0E6");
        // The flakes belong to the foreground, so they also fall in front of the stands: the one
        // at (450, 200) is on the right awning.
        foreach (var (x, y) in new[] { (60, 120), (140, 90), (230, 140), (330, 70), (420, 130), (540, 150), (590, 60), (200, 210), (450, 200), (30, 200), (380, 180) })
            p.Dot(x, y, 3.5f, White, .9f);
    }
}
