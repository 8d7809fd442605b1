using Taloran.Art.Atlases;
using Taloran.Art.Interface;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Battle.Field;

/// <summary>
/// Signs over the battlefield, such as bars and arrows. All sizes are in world units. White signs get their colour from the game.
/// </summary>
public static class Signs
{
    private static readonly Tone Ink = "#2B1D1A", White = "#FFFFFF", Cream = "#FFF6E0";

    public static IEnumerable<Picture> Pictures =>
    [
        .. Bar("bar", .15f, .034f), .. Bar("bar_castle", .29f, .045f),
        Picture.Centred("bar_level", .34f, .34f, p => Badge(p, .115f, .035f)),
        Picture.Centred("bar_castle_level", .56f, .56f, p => Badge(p, .20f, .055f)),
        .. Timer("timer", .17f, .042f), .. Timer("timer_construction", .28f, .048f),
        Pill("workers_home", "#2E7BD6", "#7DBBFF"), Pill("workers_visitor", "#D9442F", "#FF9076"),
        Arrow("march_arrow", "M0 -1.09L.41 -.52H.18L.12 0H-.12L-.18 -.52H-.41Z"),
        Arrow("rally_arrow", "M0 -1.09L.35 -.55H.13V0H-.13V-.55H-.35Z"),
        Picture.Centred("march_chevron", .42f, .30f, p => p.Line("M-.15 .08L0 -.08L.15 .08", White, .085f, .75f)),
        Picture.Centred("rally_cancel", .66f, .66f, p =>
        {
            p.Toy(Circle(0, 0, .26f), "#D9442F", .05f, .03f, .06f);
            p.Line("M-.10 -.10L.10 .10M.10 -.10L-.10 .10", Ink, .13f);
            p.Line("M-.10 -.10L.10 .10M.10 -.10L-.10 .10", White, .075f);
        }),
        Picture.Centred("held", .56f, .56f, Held),
        .. from tier in (int[])[2, 3] from side in new[] { (Name: "home", Colour: (Tone)"#2E7BD6"), ("visitor", "#D9442F") }
            select Picture.Centred($"tier_{side.Name}_{tier}", 1.9f, 2.1f, p => Tier(p, side.Colour, tier)),
        Picture.Centred("sight", 4.2f, 2.5f, p =>
        {
            p.Fill(Ellipse(0, 0, 2, 2 * Rendering.View.Depth), White, .16f);
            p.Line(Ellipse(0, 0, 1.97f, 1.97f * Rendering.View.Depth), White, .05f, .7f);
        }),
        Picture.Centred("halo", 2.6f, 2.6f, p => p.Glow(0, 0, 1.25f, White, .9f)),
        Picture.Centred("alert", .5f, .5f, p =>
        {
            p.Toy(Circle(0, 0, .19f), "#FFC93C", .04f, .02f, .05f);
            p.Line("M0 -.09V.015M0 .085V.09", Ink, .055f);
        }),
    ];

    /// <summary>Crossed swords, shown above troops that will not follow an order because they are fighting.</summary>
    private static void Held(Painter p)
    {
        p.Toy(Circle(0, 0, .23f), "#D9442F", .045f, .025f, .05f);
        foreach (var side in (int[])[1, -1])
        {
            var (blade, guard) = ($"M{-.12f * side} -.13L{.10f * side} .09", $"M{.015f * side} .115L{.125f * side} .005");
            p.Line(blade + guard, Ink, .095f);
            p.Line(blade, White, .05f);
            p.Line(guard, "#FFC93C", .045f);
        }
    }

    /// <summary>A shield with one chevron per tier.</summary>
    private static void Tier(Painter p, Tone colour, int tier)
    {
        const string Shield = "M0 -.92Q.36 -.72 .78 -.76V.06C.76 .52 .36 .80 0 .95C-.36 .80 -.76 .52 -.78 .06V-.76Q-.36 -.72 0 -.92Z";
        p.Fill(Shield, "#FFC93C", Ink, .09f);
        p.Line("M-.70 -.60V.06Q-.68 .36 -.44 .58", "#FFF0A6", .05f);
        using (p.At(0, .01f, .80f))
        {
            p.Fill(Shield, colour, Ink, .07f);
            using (p.Inside(Shield))
                p.Fill(Box(-1, -1, 1, 2), White, .14f);
        }

        for (var i = 0; i < tier; i++)
        {
            var y = .10f + (i - (tier - 1) / 2f) * .34f;
            p.Line($"M-.33 {y}L0 {y - .24f}L.33 {y}", Ink, .24f);
        }

        for (var i = 0; i < tier; i++)
        {
            var y = .10f + (i - (tier - 1) / 2f) * .34f;
            p.Line($"M-.33 {y}L0 {y - .24f}L.33 {y}", "#FFE36B", .14f);
        }
    }

    /// <summary>The frame and the fill of a bar. The upper half of the fill is lighter, whatever colour the game gives it.</summary>
    private static IEnumerable<Picture> Bar(string name, float height, float ink)
    {
        var (width, round) = (height * 2.4f, height * .42f);
        var side = round + .01f;
        yield return Picture.Centred(name, width, height, p =>
        {
            p.Fill(Round(-width / 2, -height / 2, width, height, round), Ink);
            p.Fill(Round(ink - width / 2, ink - height / 2, width - 2 * ink, height - 2 * ink, round - ink), "#5A3C34");
        }, borders: new Borders(side, 0, side, 0));

        // The fill grows to the right from its origin.
        var inner = height - 2 * ink;
        yield return Picture.Centred(name + "_fill", 2 * width, inner, p =>
        {
            using var inside = p.Inside(Round(0, -inner / 2, width, inner, round - ink));
            p.Fill(Box(0, -inner / 2, width, inner), "#D2D2D2");
            p.Fill(Box(0, -inner / 2, width, inner * .45f), White);
        }, borders: new Borders(width + side, 0, side, 0));
    }

    private static Picture Pill(string name, Tone colour, Tone light) => new(name, .70f, .37f, p =>
    {
        p.Fill(Round(0, 0, .70f, .37f, .185f), Ink);
        p.Fill(Round(.04f, .04f, .62f, .29f, .145f), colour);
        p.Fill(Round(.10f, .065f, .50f, .07f, .035f), light);
    }, new Borders(.2f, 0, .2f, 0));

    private static void Badge(Painter p, float radius, float ink)
    {
        p.Dot(0, 0, radius + ink, Ink);
        p.Dot(0, 0, radius, "#C4C4C4");
        p.Fill($"M{-radius} 0A{radius} {radius} 0 0 1 {radius} 0Z", White);
    }

    private static IEnumerable<Picture> Timer(string name, float radius, float ink)
    {
        var size = 2 * (radius + ink) + .02f;
        yield return Picture.Centred(name, size, size, p =>
        {
            p.Dot(0, 0, radius + ink, Ink);
            p.Dot(0, 0, radius, Cream);
        });
        yield return Picture.Centred(name + "_fill", 2 * radius, 2 * radius, p => p.Dot(0, 0, radius, White));
    }

    /// <summary>An arrow that points up from its origin. Only its shaft is stretched.</summary>
    private static Picture Arrow(string name, string shape) => Picture.Centred(name, 1, 2.4f, p =>
    {
        p.Line(shape, Ink, .085f);
        p.Fill(shape, White);
        p.Line("M-.24 -.66L0 -1L.24 -.66", "#DDDDDD", .04f);
    }, borders: new Borders(0, .75f, 0, 1.3f));
}
