using System.Text.RegularExpressions;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Shows sprites on a grass-green background so that you can check them while designing them.</summary>
public static class Gallery
{
    private const int MaxWidth = 1900;

    /// <param name="pattern">Part of a name, or a regular expression.</param>
    /// <param name="unit">Pixels per world unit.</param>
    public static void Show(string pattern, int unit)
    {
        BattleModel[] models = [.. Actor.All.SelectMany(TroopArt.GetModels).Concat(BuildingArt.Models).Where(t => Regex.IsMatch(t.Name, pattern))];
        var standingImages = models.AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism).Select((thing, i) =>
        {
            var model = thing.Build();
            return (Shadow: Shadow.Cast("shadow", model, unit).Trim(), Sprite: new Drawing(model, Pen.Troop(unit)).Paint(thing.Name, (Side)(i % 2)).Trim());
        });
        var flatImages = FieldArt.Pictures.Where(p => Regex.IsMatch(p.Name, pattern)).Select(p => p.ToSprite(unit).Trim()).Select(s => (Shadow: s, Sprite: s));
        var images = standingImages.AsEnumerable().Concat(flatImages).ToList();

        if (images.Count == 0)
        {
            var modelNames = Actor.All.SelectMany(TroopArt.GetModels).Concat(BuildingArt.Models).Select(static t => t.Name.Split("_*")[0]);
            Names.Require([pattern], modelNames.Concat(FieldArt.Pictures.Select(static p => p.Name.Split('_')[0])).Distinct());
        }

        var width = images.Max(p => p.Sprite.Pixels.Width) + unit / 4;
        var height = images.Max(p => p.Sprite.Pixels.Height) + unit / 4;
        var columns = Math.Min(images.Count, MaxWidth / width);
        var sheet = Sprite.Draw(pattern, columns * width, (images.Count + columns - 1) / columns * height, canvas =>
        {
            canvas.Clear(SKColor.Parse("#8CBF4D"));
            for (var i = 0; i < images.Count; i++)
            {
                var (shadow, sprite) = images[i];
                var x = i % columns * width + (width - sprite.Pixels.Width) / 2 + sprite.Origin.X;
                var y = i / columns * height + (height - sprite.Pixels.Height) / 2 + sprite.Origin.Y;
                if (shadow != sprite)
                    DrawAt(canvas, shadow, x, y);
                DrawAt(canvas, sprite, x, y);
            }
        });
        var path = Path.Combine(Folders.Pictures, "look.png");
        AtomicFile.Write(path, file => sheet.Pixels.Encode(file, SKEncodedImageFormat.Png, 100));
        Console.WriteLine($"{path}: {images.Count} images");
    }

    private static void DrawAt(SKCanvas canvas, Sprite sprite, float x, float y)
    {
        using var image = SKImage.FromBitmap(sprite.Pixels);
        canvas.DrawImage(image, x - sprite.Origin.X, y - sprite.Origin.Y, SKSamplingOptions.Default);
    }
}
