using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Scenery;

/// <summary>Large paintings that lie behind everything else.</summary>
public static class Backdrops
{
    public static IEnumerable<Picture> Pictures => [.. Landscape.Pictures, WinnersStand.Picture, new("table", 240, 1334, Table, new Cuts(60, 0, 60, 0)), .. Arena.All.Select(a => a.Picture)];

    /// <summary>The boards of a table; they run from side to side, so that it can be stretched to any width.</summary>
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
