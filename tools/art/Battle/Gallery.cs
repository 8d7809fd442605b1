using System.Text.RegularExpressions;
using SkiaSharp;
using Taloran.Art.Atlases;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Troops;

namespace Taloran.Art.Battle;

/// <summary>Shows models on grass, to judge them while they are made.</summary>
public static class Gallery
{
    private const int Widest = 1900;

    /// <param name="pattern">Part of the name, or a regular expression.</param>
    /// <param name="unit">Pixels of one world unit.</param>
    public static void Show(string pattern, int unit)
    {
        Thing[] things = [.. Actor.All.SelectMany(TroopArt.Things).Concat(BuildingArt.Things).Where(t => Regex.IsMatch(t.Name, pattern))];
        var standing = things.AsParallel().AsOrdered().WithDegreeOfParallelism(Parallelism.Options.MaxDegreeOfParallelism).Select((thing, i) =>
        {
            var model = thing.Build();
            return (Shadow: Shadow.Cast("shadow", model, unit).Trim(), Sprite: new Drawing(model, Pen.Troop(unit)).Paint(thing.Name, (Side)(i % 2)).Trim());
        });
        var flat = FieldArt.Pictures.Where(p => Regex.IsMatch(p.Name, pattern)).Select(p => p.ToSprite(unit).Trim()).Select(s => (Shadow: s, Sprite: s));
        var pictures = standing.AsEnumerable().Concat(flat).ToList();

        if (pictures.Count == 0)
            Names.Require([pattern], Actor.All.SelectMany(TroopArt.Things).Concat(BuildingArt.Things).Select(static t => t.Name.Split("_*")[0]).Concat(FieldArt.Pictures.Select(static p => p.Name.Split('_')[0])).Distinct());

        var width = pictures.Max(p => p.Sprite.Pixels.Width) + unit / 4;
        var height = pictures.Max(p => p.Sprite.Pixels.Height) + unit / 4;
        var columns = Math.Min(pictures.Count, Widest / width);
        var sheet = Sprite.Draw(pattern, columns * width, (pictures.Count + columns - 1) / columns * height, canvas =>
        {
            canvas.Clear(SKColor.Parse("#8CBF4D"));
            for (var i = 0; i < pictures.Count; i++)
            {
                var (shadow, sprite) = pictures[i];
                var x = i % columns * width + (width - sprite.Pixels.Width) / 2 + sprite.Origin.X;
                var y = i / columns * height + (height - sprite.Pixels.Height) / 2 + sprite.Origin.Y;
                if (shadow != sprite)
                    Put(canvas, shadow, x, y);
                Put(canvas, sprite, x, y);
            }
        });
        var path = Path.Combine(Folders.Pictures, "look.png");
        WholeFile.Write(path, file => sheet.Pixels.Encode(file, SKEncodedImageFormat.Png, 100));
        Console.WriteLine($"{path}: {pictures.Count} pictures");
    }

    private static void Put(SKCanvas canvas, Sprite sprite, float x, float y)
    {
        using var image = SKImage.FromBitmap(sprite.Pixels);
        canvas.DrawImage(image, x - sprite.Origin.X, y - sprite.Origin.Y, SKSamplingOptions.Default);
    }
}
