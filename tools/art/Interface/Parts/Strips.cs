using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Images that look the same across their width and can be stretched to any width.</summary>
public static class Strips
{
    /// <summary>Wide enough that neighbouring images in the atlas do not blur into the middle.</summary>
    public const int Width = 12;

    public static Picture Across(string name, float height, Action<Painter> draw) => new(name, Width, height, draw, new Borders(5, 0, 5, 0));

    /// <summary>A strip of horizontal layers, from top to bottom.</summary>
    public static Picture Across(string name, float height, params (float Height, Tone Colour)[] layers) =>
        Across(name, height, p =>
        {
            var top = 0f;
            foreach (var (thickness, colour) in layers)
            {
                p.Fill(Box(0, top, Width, thickness), colour);
                top += thickness;
            }
        });
}
