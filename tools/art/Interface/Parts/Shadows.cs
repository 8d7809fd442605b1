using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>
/// Shadows and glows. They are separate from the parts that cast them so that the image of a part is exactly as
/// large as the part.
/// </summary>
public static class Shadows
{
    /// <summary>How far a soft shadow or glow extends beyond its part on each side.</summary>
    private const int Reach = 32;

    public static IEnumerable<Picture> Pictures =>
    [
        Soft("shadow_button", 56, 58, (p, shape) => p.Shadow(shape)),
        Soft("shadow_panel", 96, 78, (p, shape) => p.Shadow(shape, 3, 10, 8, .45f)),
        Soft("glow_card", 56, 58, (p, shape) =>
        {
            for (var i = 0; i < 2; i++)
                p.Shadow(shape, 0, 0, 8, 1, White);
        }),
        Strips.Across("shadow_below", 24, p => p.FillFading(Box(0, 0, Strips.Width, 24), 0, 24, Night, .42f, 0)),
        Strips.Across("shadow_above", 24, p => p.FillFading(Box(0, 0, Strips.Width, 24), 0, 24, Night, 0, .42f)),
        new("shadow_ground", 96, 24, p => p.Oval(48, 12, 47, 11, Ink, .28f)),
        new("white", 12, 12, p => p.Fill(Box(0, 0, 12, 12), White), new Borders(5, 5, 5, 5)),
        Strips.Across("fade", 64, p => p.FillFading(Box(0, 0, Strips.Width, 64), 0, 64, White, 0, 1)),
        new("glow", 128, 128, p => p.Glow(64, 64, 64, White, 1)),
        new("rays", 360, 360, p => p.Rays(180, 180, 180, 18, White, 1, 4)),
        new("rim_circle", 152, 152, p => Rim(p, Circle(76, 76, 62))),
        new("rim_rectangle", 72, 72, p => Rim(p, Round(14, 14, 44, 44, 16)), new Borders(34, 34, 34, 34)),
        new("spark", 48, 48, p => p.Fill(Star(24, 24, 24, 4, .27f), White)),
    ];

    /// <summary>The gold rim around things that the tutorial points at.</summary>
    private static void Rim(Painter p, string shape)
    {
        for (var width = 26; width > 10; width -= 4)
            p.Line(shape, "#FFE27A", width, .14f);
        p.Line(shape, Ink, 11);
        p.Line(shape, Gold, 6);
        p.Line(shape, "#FFF6C4", 2);
    }

    private static Picture Soft(string name, int size, int border, Action<Painter, string> cast) =>
        new(name, size + 2 * Reach, size + 2 * Reach, p => cast(p, Round(Reach, Reach, size, size, 20)), new Borders(border, border, border, border));
}
