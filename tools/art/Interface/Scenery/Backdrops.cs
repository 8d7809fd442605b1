using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Scenery;

/// <summary>Large paintings, mostly for backgrounds.</summary>
public static class Backdrops
{
    public static IEnumerable<Picture> Pictures => [.. Landscape.Pictures, Podium.Picture, new("table", 240, 1334, Table, new Borders(60, 0, 60, 0)), new("road", 640, 208, Road), .. Arena.All.Select(a => a.Picture)];

    /// <summary>The road from arena to arena. Its ends match so that the game can repeat it.</summary>
    private static void Road(Painter p)
    {
        p.Fill(Box(0, 0, 640, 208), "#8CBF4D");
        var road = "M" + string.Join('L', Enumerable.Range(-1, 42).Select(i => $"{i * 16} {96 - 20 * MathF.Sin(i * MathF.Tau / 20)}"));
        p.Line(road, "#A9834A", 62);
        p.Line(road, "#E2C68C", 52);
        p.Line(road, "#CDAA6C", 3, dashed: true);
        foreach (var (x, y) in new[] { (34, 38), (204, 34), (424, 30), (590, 40), (90, 192), (268, 184), (486, 188) })
            p.Line($"M{x} {y}l-5 -10M{x + 5} {y}l1 -13M{x + 10} {y}l6 -9", "#5E8E31", 3.5f);
    }

    /// <summary>The boards of a table. They run from left to right so that the image can be stretched to any width.</summary>
    private static void Table(Painter p)
    {
        for (var i = 0; i < 7; i++)
        {
            var y = i * 190;
            p.Fill(Box(0, y, 240, 190), i % 2 == 0 ? "#A97443" : "#A26C3B");
            for (var grain = 0; grain < 3; grain++)
                p.Line($"M{-20 + (grain * 97 + i * 61) % 90} {y + 52 + grain * 42}q90 {(grain % 2 == 0 ? -9 : 8)} 190 0", "#935F33", 4, .5f);
            p.Fill(Box(0, y + 185, 240, 5), "#7D4F2A");
            p.Fill(Box(0, y, 240, 3), "#BE8A55");
        }
    }
}
