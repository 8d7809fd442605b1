using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>The sword that icons and portraits share.</summary>
public static class Arms
{
    /// <summary>A sword that points up. Its guard is at the origin.</summary>
    public static void Sword(Painter p, float length)
    {
        Tone blade = "#DCE6EE";
        var edge = $"M-10 -8L-10 {14 - length}L0 {-length}L10 {14 - length}L10 -8Z";
        p.Fill(edge, blade);
        p.Fill($"M0 {5 - length}L7.5 {16 - length}V-10H0Z", Shade(blade, .3f));
        p.Line($"M-6 {20 - length}V-16", White, 2.6f);
        p.Line(edge, Ink, 3.5f);
        p.Toy(Round(-5, 2, 10, 24, 3), "#7B4A2A", 3, 1.5f, 3);
        p.Toy(Round(-22, -10, 44, 13, 6), Gold, 4, 2, 3.5f);
        p.Toy(Circle(0, 29, 7.5f), Gold, 3, 2, 3.2f);
    }
}
