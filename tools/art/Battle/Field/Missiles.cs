using Taloran.Art.Interface;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Battle.Field;

/// <summary>Projectiles and their shadow. Arrows and bolts point up. All sizes are in world units.</summary>
public static class Missiles
{
    private static readonly Tone Ink = "#2B1D1A", Steel = "#E8EEF6", Wood = "#F8E9CC";

    public static IEnumerable<Picture> Pictures =>
    [
        Picture.Centred("arrow", .22f, .62f, p => AddShaft(p, .25f, .030f, .075f, "#FFFFFF")),
        Picture.Centred("bolt", .30f, .84f, p => AddShaft(p, .34f, .048f, .11f, "#FFC93C")),
        Picture.Centred("stone", .36f, .36f, p =>
        {
            p.Dot(0, 0, .155f, Ink);
            p.Dot(0, 0, .115f, "#8D867B");
            p.Dot(-.02f, -.025f, .085f, "#B9B2A6");
            p.Dot(-.04f, -.045f, .045f, "#E2DDD2");
        }),
        Picture.Centred("missile_shadow", .4f, .24f, p =>
        {
            for (var i = 1; i <= 5; i++)
                p.Oval(0, 0, .035f * i, .020f * i, "#22301A", .10f);
        }),
    ];

    private static void AddShaft(Painter p, float half, float width, float head, Tone feathers)
    {
        var tip = half - head * 1.7f;
        p.Line($"M0 {half - .02f}V{-tip}", Ink, width + .05f);
        p.Fill(Polygon([(0, -half), (head, -tip), (-head, -tip)]), Steel, Ink, .04f);
        foreach (var side in (int[])[1, -1])
            p.Fill(Polygon([(0, half - .13f), (side * head * .85f, half - .06f), (side * head * .85f, half + .02f), (0, half - .04f)]), feathers, Ink, .03f);
        p.Line($"M0 {half - .02f}V{-tip}", Wood, width);
        p.Fill(Polygon([(0, -half), (head, -tip), (-head, -tip)]), Steel);
    }
}
