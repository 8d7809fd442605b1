using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Interface;

/// <summary>
/// An image that can be drawn at any size. Interface images are described in design units, those for the battlefield
/// in world units.
/// </summary>
/// <param name="Draw">Draws the image with its top left corner at the origin.</param>
/// <param name="Borders">Widths of the borders that keep their size when the image is stretched.</param>
public sealed record Picture(string Name, float Width, float Height, Action<Painter> Draw, Borders? Borders = null)
{
    /// <summary>Creates an image whose drawing is centred on the origin.</summary>
    public static Picture Centred(string name, float width, float height, Action<Painter> draw, float scale = 1, Borders? borders = null) =>
        new(name, width, height, p =>
        {
            using (p.At(width / 2, height / 2, scale))
                draw(p);
        }, borders);

    public Sprite ToSprite(float unit)
    {
        int width = Pixels(Width), height = Pixels(Height);
        var borders = Borders is { } c ? new Borders(Pixels(c.Left), Pixels(c.Top), Pixels(c.Right), Pixels(c.Bottom)) : default(Borders?);
        return Sprite.Draw(Name, width, height, canvas =>
        {
            canvas.Scale(unit);
            Draw(new Painter(canvas));
        }, new SKPoint(width / 2f, height / 2f), borders);

        int Pixels(float length) => (int)MathF.Round(length * unit);
    }
}
