using Taloran.Art.Battle.Rendering;
using Taloran.Art.Interface;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Battle.Field;

/// <summary>Terrains, the raised stone discs that players fight for, and their overlays. All sizes are in world units.</summary>
public static class Terrain
{
    private const float Radius = 1.86f;
    private const float Lip = .15f;
    private const float Band = .93f;
    private const float Floor = .82f;

    private static readonly Tone Ink = "#2B1D1A";
    private static readonly Tone White = "#FFFFFF";

    public static IEnumerable<Picture> Pictures =>
    [
        .. Stones("terrain", new Skin("fords")),
        Disc("terrain_home", p => Colours(p, "#2E7BD6", "#7DBBFF", "#1B4C8C")),
        Disc("terrain_visitor", p => Colours(p, "#D9442F", "#FF9076", "#8C2416")),
        Disc("terrain_tint", p => Colours(p, "#DDDDDD", White, "#8A8A8A")),
        Disc("terrain_highlight", p =>
        {
            for (var i = 1; i <= 16; i++)
                p.Fill(Hoop(1 + i * .012f, 1 - i * .018f), White, .08f);
            p.Oval(0, 0, Radius, Radius * View.Depth, White, .14f);
        }),
        Disc("terrain_wave", p =>
        {
            p.Fill(Hoop(1.06f, .96f), Ink);
            p.Fill(Hoop(1.04f, .98f), White);
        }),
        Disc("terrain_target", p =>
        {
            p.Fill(Hoop(1.13f, 1.01f), Ink);
            p.Fill(Hoop(1.11f, 1.03f), "#FFE36B");
            p.Fill(Hoop(1.10f, 1.08f), White, .7f);
        }),
        Picture.Centred("terrain_bead", .34f, .28f, p =>
        {
            p.Oval(0, 0, .13f, .10f, Ink);
            p.Oval(0, 0, .085f, .06f, White);
        }),
    ];

    /// <summary>The stone discs of terrains, without the ring in their owner's colour.</summary>
    public static IEnumerable<Picture> Stones(string name, Skin skin) =>
        Enumerable.Range(0, 3).Select(seed => Disc($"{name}_{seed}", p => Stone(p, seed, skin.Terrain)));

    private static Picture Disc(string name, Action<Painter> draw) => Picture.Centred(name, 4.4f, 2.8f, draw);

    private static string Ring(float share, float lower = 0) => Ellipse(0, lower, Radius * share, Radius * share * View.Depth);

    /// <summary>A flat ring between two fractions of the radius.</summary>
    private static string Hoop(float outer, float inner)
    {
        var (x, y) = (Radius * inner, Radius * inner * View.Depth);
        // The inner outline runs in the opposite direction, which cuts a hole.
        return Ring(outer) + $"M{-x} 0A{x} {y} 0 1 0 {x} 0A{x} {y} 0 1 0 {-x} 0Z";
    }

    private static void Stone(Painter p, int seed, Tone[] tones)
    {
        var (rim, front, floor) = (tones[0], tones[1], tones[2]);
        var random = new Random(seed + 1);
        p.Shadow(Ring(1.01f), .10f, Lip + .10f, .07f, .32f);
        p.Line(Ring(1) + Ring(1, Lip) + Box(-Radius, 0, 2 * Radius, Lip), Ink, .09f);
        p.Fill(Ring(1, Lip), front);
        p.Fill(Box(-Radius, 0, 2 * Radius, Lip), front);
        for (var angle = 11f; angle < 180; angle += 11 + random.Next(4))
        {
            var (x, y) = Point(1, angle);
            p.Line($"M{x} {y}v{Lip}", front.Mix(Ink, .45f), .03f);
        }

        p.Fill(Ring(1), rim);
        p.Fill(Ring(.985f, .018f), rim.Mix(front, .42f));
        p.Fill(Ring(Band + .012f), Ink);
        p.Fill(Ring(Band), floor.Mix("#8A6A30", .3f));
        p.Line(Arc(.905f), "#F3E6C8", .035f, .7f);
        p.Fill(Ring(.835f), Ink);
        p.Fill(Ring(Floor, .012f), floor.Mix("#5A3A1C", .5f));
        p.Fill(Ring(Floor - .005f, .05f), floor);
        using (p.Inside(Ring(Floor - .005f, .05f)))
            Flagstones(p, random, floor.Mix("#8A6A30", .22f));
    }

    /// <summary>Paints rings of flat stones. Some are darker, and some have a light spot.</summary>
    private static void Flagstones(Painter p, Random random, Tone joint)
    {
        (float Inner, float Outer, int Count)[] rings = [(0, .24f, 5), (.24f, .50f, 9), (.50f, .80f, 14)];
        foreach (var (inner, outer, count) in rings)
        {
            var turn = random.Next(60);
            for (var i = 0; i < count; i++)
            {
                var (from, to) = (turn + i * 360f / count, turn + (i + 1) * 360f / count);
                if (random.Next(5) == 0)
                    p.Fill(Polygon([Point(inner, from), Point(outer, from), Point(outer, (from + to) / 2), Point(outer, to), Point(inner, to)]), joint, .55f);
                var ((x1, y1), (x2, y2)) = (Point(inner, from), Point(outer, from));
                p.Line($"M{x1} {y1 + .04f}L{x2} {y2 + .04f}", joint, .035f);
            }

            p.Line(Ring(outer, .04f), joint, .035f);
        }

        for (var i = 0; i < 5; i++)
        {
            var (x, y) = Point(.25f + .5f * random.NextSingle(), random.Next(360));
            p.Oval(x, y, .055f, .032f, White, .35f);
        }
    }

    /// <summary>Paints the ring that shows who owns a terrain, and tints the stones next to the ring.</summary>
    private static void Colours(Painter p, Tone colour, Tone light, Tone dark)
    {
        using (p.Inside(Ring(Floor - .005f, .05f)))
        {
            for (var i = 0; i < 8; i++)
                p.Line(Ring(Floor, .03f), colour, .12f + i * .11f, .075f);
        }

        p.Fill(Hoop(Band + .012f, Floor), Ink);
        p.Fill(Hoop(Band, Band - .02f), dark);
        p.Fill(Hoop(Band - .006f, .835f), colour);
        p.Line(Arc(.905f), light.Mix(White, .5f), .035f, .85f);
    }

    private static string Arc(float share)
    {
        var ((x1, y1), (x2, y2)) = (Point(share, 165), Point(share, 260));
        return $"M{x1} {y1}A{Radius * share} {Radius * share * View.Depth} 0 0 1 {x2} {y2}";
    }

    private static (float X, float Y) Point(float share, float degrees)
    {
        var (x, y) = Polar(0, 0, Radius * share, degrees);
        return (x, y * View.Depth);
    }
}
