using SkiaSharp;
using Taloran.Art.Atlases;

namespace Taloran.Art.Battle;

/// <summary>A picture to judge sprites by: they stand on grass as in the game.</summary>
public sealed class Sheet(int width, int height)
{
    private readonly List<(Sprite Sprite, float X, float Y, float Scale)> _sprites = [];

    public void Put(Sprite sprite, float x, float y, float scale = 1) => _sprites.Add((sprite, x, y, scale));

    public void Save(string name)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        var canvas = surface.Canvas;
        canvas.Clear(SKColor.Parse("#8CBF4D"));
        foreach (var (sprite, x, y, scale) in _sprites)
        {
            using var image = SKImage.FromBitmap(sprite.Pixels);
            var (left, top) = (x - sprite.Origin.X * scale, y - sprite.Origin.Y * scale);
            canvas.DrawImage(image, new SKRect(left, top, left + image.Width * scale, top + image.Height * scale), new SKSamplingOptions(SKFilterMode.Linear));
        }

        using var snapshot = surface.Snapshot();
        using var data = snapshot.Encode(SKEncodedImageFormat.Png, 100);
        using var file = File.Create(Path.Combine(Folders.Pictures, name + ".png"));
        data.SaveTo(file);
        Console.WriteLine(file.Name);
    }
}
