/*
 * Lists the sprites of short battle effects and paints their frames. Pictures gives each sprite a
 * name, a size and a painting action, and numbered sprites pass their frame number to one of the
 * Add methods. Those methods work out the shape from that number alone, without shared state or
 * random numbers, so a frame looks the same whenever it is painted. Shapes lie around the origin
 * with y pointing down, and most are painted from the dark outline inwards. The number of frames
 * here must fit the tables inside the Add methods.
 */
using Taloran.Art.Interface;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Battle.Field;

/// <summary>Sprites for short effects in battles, such as hits and dust. All sizes are in world units.</summary>
public static class Effects
{
    private static readonly Tone Ink = "#2B1D1A", White = "#FFFFFF", Amber = "#FFB23C", Pale = "#FFF3B0", Gold = "#FFC93C";

    /// <summary>
    /// The list is built anew at every access, so a caller that needs it more than once should keep
    /// it.
    /// </summary>
    public static IEnumerable<Picture> Pictures =>
    [
        Picture.Centred("flake", .16f, .16f, p =>
        {
            p.Oval(0, 0, .07f, .07f, "#8FB0D0", .6f);
            p.Oval(-.005f, -.01f, .052f, .052f, "#FFFFFF");
        }),
        Picture.Centred("leaf", .30f, .20f, p => p.Fill("M-.12 0Q-.03 -.10 .12 0Q-.03 .10 -.12 0Z", "#FFFFFF", "#7A6A64", .022f)),
        Picture.Centred("hit_0", .6f, .6f, p => AddStar(p, .17f, 7, .5f, White)),
        Picture.Centred("hit_1", .8f, .8f, p => AddBurst(p, .30f, 7)),
        Picture.Centred("hit_2", .9f, .9f, p =>
        {
            AddSparks(p, .20f, .36f, 7);
            AddStar(p, .13f, 7, .5f, Amber);
        }),
        Picture.Centred("hit_3", .9f, .9f, p => AddSparks(p, .31f, .40f, 7)),
        .. from i in Enumerable.Range(0, 5) select Picture.Centred($"puff_{i}", .9f, .9f, p => AddPuff(p, i)),
        .. from i in Enumerable.Range(0, 4) select Picture.Centred($"dust_{i}", .6f, .4f, p => AddDust(p, i)),
        .. from i in Enumerable.Range(0, 5) select Picture.Centred($"dust_ring_{i}", 3.4f, 1.8f, p => AddDustRing(p, i)),
        .. from i in Enumerable.Range(0, 3) select Picture.Centred($"glint_{i}", .6f, .6f, p => AddStar(p, .10f + .09f * (1 - Math.Abs(i - 1)), 4, .34f, Pale)),
        Picture.Centred("ember", .2f, .2f, p => p.Fill(Circle(0, 0, .05f), Pale, Ink, .035f)),
        .. from i in Enumerable.Range(0, 8) select Picture.Centred($"paper_{i}", .32f, .26f, p => AddPaper(p, i * 45)),
        Picture.Centred("star", .5f, .5f, p => AddStar(p, .19f, 5, .48f, Gold)),
        .. from i in Enumerable.Range(0, 4) select Picture.Centred($"blast_{i}", 2.6f, 2.6f, p => AddBlast(p, i)),
        Picture.Centred("beam", .5f, 5.1f, p => p.FillGradient("M-.02 0L-.22 -2.5H.22L.02 0Z", -2.5f, 0, (0, Pale), (1, White))),
        .. from i in Enumerable.Range(0, 3) select Picture.Centred($"rubble_{i}", .4f, .4f, p => AddRubble(p, i)),
        Picture.Centred("trail", .12f, 1.6f, p =>
        {
            // Eight faint lines end at the same point but start ever closer to it, from .74 down
            // to .18, while their width grows from .02 to .062. Where they overlap they add up, so
            // the trail gets stronger and wider towards its upper end.
            for (var i = 0; i < 8; i++)
                p.Line($"M0 {.74f - i * .08f}V.03", White, .02f + .006f * i, .09f);
        }),
        Picture.Centred("slash", 1.2f, .8f, AddSlash),
    ];

    private static void AddStar(Painter p, float radius, int points, float inner, Tone colour)
    {
        // The outline comes first and the fill covers its inner half, which leaves about .03 of
        // ink around the star.
        p.Line(Star(0, 0, radius, points, inner), Ink, .065f);
        p.Fill(Star(0, 0, radius, points, inner), colour);
    }

    /// <summary>A bent strip of paper that turns over. Its back is darker.</summary>
    private static void AddPaper(Painter p, float degrees)
    {
        // The cosine is how much of the strip's face shows and the sine how far it bends. At 0
        // degrees it is .075 high on either side of the middle and flat. At 90 degrees only the
        // minimum of .024 is left, so that the edge stays visible, and the bend is at its full
        // .05.
        var (sine, cosine) = MathF.SinCos(float.DegreesToRadians(degrees));
        var (half, bend) = (MathF.Max(.075f * MathF.Abs(cosine), .024f), .05f * sine);
        // The limit of -.1 rather than 0 keeps the strips seen edge-on, at 90 and 270 degrees,
        // white in spite of rounding. The dark back shows at 135, 180 and 225 degrees.
        p.Fill($"M-.115 {-half}Q0 {-half - bend} .115 {-half}V{half}Q0 {half - bend} -.115 {half}Z", cosine < -.1f ? "#C4BCC8" : White, Ink, .02f);
    }

    private static void AddBurst(Painter p, float radius, int points)
    {
        // The pale inner star is turned by 12 degrees against the outer one, so their points do
        // not line up.
        p.Line(Star(0, 0, radius, points, .52f, -78), Ink, .07f);
        p.Fill(Star(0, 0, radius, points, .52f, -78), Amber);
        p.Fill(Star(0, 0, radius * .68f, points, .52f, -66), Pale);
    }

    private static void AddSparks(Painter p, float from, float to, int count)
    {
        // All rays form one path, which is drawn twice: wide in ink, then narrower in the pale
        // colour. This way no ray's outline crosses another ray's light core.
        var rays = string.Concat(Enumerable.Range(0, count).Select(i =>
        {
            var ((x1, y1), (x2, y2)) = (Polar(0, 0, from, i * 360f / count + 17), Polar(0, 0, to, i * 360f / count + 17));
            return $"M{x1} {y1}L{x2} {y2}";
        }));
        p.Line(rays, Ink, .09f);
        p.Line(rays, Pale, .042f);
    }

    /// <summary>A cream cloud that grows, opens up and gets thinner.</summary>
    private static void AddPuff(Painter p, int frame)
    {
        // Both tables need an entry for each of the five frames. The hole opens from the third
        // frame on, which is also when the outline below starts to include its edge.
        var radius = (float[])[.13f, .21f, .27f, .30f, .31f];
        var hole = (float[])[0, 0, .05f, .17f, .25f];
        var r = radius[frame];
        p.Fill(Circle(0, 0, r) + Hole(.08f * r, .10f * r, hole[frame]), "#D9C9A6");
        p.Fill(Circle(-.10f * r, -.12f * r, r * .82f) + Hole(.08f * r, .10f * r, hole[frame]), "#FFF6E0");
        p.Line(Circle(0, 0, r) + (frame > 1 ? Circle(.08f * r, .10f * r, hole[frame]) : ""), Ink, .045f - .004f * frame);
    }

    /// <summary>
    /// Two half circles, because an SVG arc that ends where it starts draws nothing. A radius of 0
    /// gives an empty string, so the result can be appended to a circle's path without a check.
    /// </summary>
    private static string Hole(float x, float y, float radius) =>
        radius == 0 ? "" : $"M{x - radius} {y}A{radius} {radius} 0 1 0 {x + radius} {y}A{radius} {radius} 0 1 0 {x - radius} {y}Z";

    private static void AddDust(Painter p, int frame)
    {
        // From frame 0 to 3 the clouds move apart from .07 to .16, grow from .075 to .111 and fade
        // from .95 to .29. Two more frames would bring the opacity below zero.
        var (spread, size, opacity) = (.07f + .03f * frame, .075f + .012f * frame, .95f - .22f * frame);
        foreach (var (x, y, r) in new[] { (-1.2f, .1f, .8f), (0, -.4f, 1f), (1.2f, .2f, .75f) })
            p.Oval(x * spread, y * spread + .02f, r * size + .012f, r * size + .012f, "#A8813F", opacity);
        // The light parts follow in a second loop, so that no cloud's dark rim lies over its
        // neighbour.
        foreach (var (x, y, r) in new[] { (-1.2f, .1f, .8f), (0, -.4f, 1f), (1.2f, .2f, .75f) })
            p.Oval(x * spread - .01f, y * spread, r * size, r * size, "#F3E3BE", opacity);
    }

    /// <summary>A ring of dust, for example around a building that lands.</summary>
    private static void AddDustRing(Painter p, int frame)
    {
        const int Puffs = 14;
        var (radius, size) = (.62f + .20f * frame, (float[])[.10f, .17f, .18f, .14f, .08f]);
        // The far half of the ring is painted before the near half, so that nearer puffs overlap
        // those behind them.
        foreach (var front in (bool[])[false, true])
        {
            for (var i = 0; i < Puffs; i++)
            {
                var (x, y) = Polar(0, 0, radius, i * 360f / Puffs + 8);
                if (y > 0 != front)
                    continue;
                // Three sizes take turns so that the ring looks uneven.
                var r = size[frame] * (i % 3 == 0 ? 1.15f : i % 3 == 1 ? .9f : 1);
                p.Dot(x, y * .57f, r + .03f, Ink);
                p.Dot(x, y * .57f, r, "#D9C9A6");
                p.Dot(x - r * .12f, y * .57f - r * .14f, r * .8f, "#FFF6E0");
            }
        }
    }

    /// <summary>Three stars inside each other. The last frame is a ring of sparks.</summary>
    private static void AddBlast(Painter p, int frame)
    {
        // The radius is read before the last frame is handled, so the table needs four entries
        // although the sparks have their own distances.
        var radius = (float[])[.55f, .95f, 1.12f, 1.2f];
        var r = radius[frame];
        if (frame == 3)
        {
            AddSparks(p, .8f, 1.15f, 12);
            return;
        }

        p.Line(Star(0, 0, r, 9, .58f, -90 + frame * 9), Ink, .12f);
        p.Fill(Star(0, 0, r, 9, .58f, -90 + frame * 9), "#FF9A2E");
        p.Fill(Star(0, 0, r * .70f, 9, .58f, -76), "#FFE36B");
        p.Fill(Star(0, 0, r * .38f, 9, .62f), White);
    }

    private static void AddRubble(Painter p, int kind)
    {
        // The rotation lasts until the method ends. The pieces are turned by 0, 33 and 66 degrees
        // and are .20, .17 and .14 wide.
        using var at = p.At(0, 0, 1, kind * 33);
        p.Toy(Round(-.10f, -.085f, .20f - kind * .03f, .17f, .04f), "#E3D6BE", .035f, .015f, .045f);
    }

    /// <summary>The pale trail of a blade that sweeps from left to right.</summary>
    private static void AddSlash(Painter p)
    {
        // Both shapes end at the same tip, .54 to the right, and the inner one starts later, so
        // the trail is widest behind the tip.
        p.Fill("M-.52 .10C-.30 -.34 .30 -.36 .54 .12C.28 -.16 -.26 -.14 -.52 .10Z", White, .85f);
        p.Fill("M-.30 -.06C-.10 -.24 .30 -.24 .54 .12C.30 -.12 0 -.14 -.30 -.06Z", Pale);
    }
}
