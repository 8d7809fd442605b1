/*
 * Traces a ray towards the sun from points on the ground to find where a model blocks it. Cast
 * sizes the image from the area that the shapes can shade, fills an alpha mask, then draws the
 * mask blurred and tinted into a sprite. The sprite's origin is the model's origin on the ground.
 */
using System.Numerics;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Rendering;

/// <summary>Draws the shadow that a model casts on the ground.</summary>
public static class Shadow
{
    private static readonly SKColor Colour = new(0x22, 0x30, 0x1A, 95);

    /// <param name="unit">Pixels per world unit.</param>
    public static Sprite Cast(string name, Model model, float unit)
    {
        Shape[] shapes = [.. model.Shapes];
        var soft = unit * .035f;
        var margin = soft * 3 + 1;
        var area = Area(shapes);
        // Ground farther away appears higher in the image, so the far edge sets the space above
        // the origin. View.Depth foreshortens it.
        var origin = new SKPoint(MathF.Ceiling(margin - area.Left * unit), MathF.Ceiling(margin + area.Bottom * unit * View.Depth));
        var width = (int)(origin.X + MathF.Ceiling(area.Right * unit + margin));
        var height = (int)(origin.Y + MathF.Ceiling(margin - area.Top * unit * View.Depth));

        var sun = new RayCaster(shapes, View.Sun, .15f);
        using var hard = new SKBitmap(new SKImageInfo(width, height, SKColorType.Alpha8, SKAlphaType.Premul));
        var pixels = hard.GetPixelSpan();
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
                pixels[y * hard.RowBytes + x] = (byte)(255 * Covered(x, y));

        return Sprite.Draw(name, width, height, canvas =>
        {
            using var blur = SKImageFilter.CreateBlur(soft, soft * .7f);
            using var paint = new SKPaint { Color = Colour, ImageFilter = blur };
            canvas.DrawBitmap(hard, 0, 0, SKSamplingOptions.Default, paint);
        }, origin);

        float Covered(int x, int y)
        {
            var covered = 0f;
            // Two points on the pixel's diagonal give a coverage of 0, .5 or 1, stored as 0, 127
            // or 255.
            foreach (var part in (ReadOnlySpan<float>)[.25f, .75f])
            {
                var ground = new Vector3((x + part - origin.X) / unit, 0, (origin.Y - y - part) / unit / View.Depth);
                // The ray starts where its grid cell begins, which can be below the ground, so
                // hits clearly under the surface do not count.
                if (sun.Hit(ground, .01f, out var place) != null && place.Y > -.05f)
                    covered += .5f;
            }

            return covered;
        }
    }

    /// <summary>The area of ground that the bounding spheres of all shapes can shade. The bottom of the rectangle is its far edge.</summary>
    private static SKRect Area(Shape[] shapes)
    {
        var area = new SKRect(float.MaxValue, float.MaxValue, float.MinValue, float.MinValue);
        foreach (var shape in shapes)
        {
            foreach (var height in (ReadOnlySpan<float>)[shape.Center.Y - shape.BoundingRadius, shape.Center.Y + shape.BoundingRadius])
            {
                // Follows the sunlight down to the ground. A point 2 units high lands about 1.19
                // to the right and .48 nearer; heights below the ground count as 0.
                var fall = MathF.Max(0, height) / View.Sun.Y;
                var (x, z, reach) = (shape.Center.X - View.Sun.X * fall, shape.Center.Z - View.Sun.Z * fall, shape.BoundingRadius * 1.1f);
                area = new SKRect(
                    MathF.Min(area.Left, x - reach), MathF.Min(area.Top, z - reach), MathF.Max(area.Right, x + reach), MathF.Max(area.Bottom, z + reach));
            }
        }

        return area;
    }
}
