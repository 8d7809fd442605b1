using Newtonsoft.Json.Linq;
using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Reads generated atlases and draws their sprites.</summary>
public sealed class AtlasReader
{
    private readonly Dictionary<string, (SKImage Page, SKRect Area, SKPoint Origin, float Unit)> _sprites = [];

    public AtlasReader(params IEnumerable<string> names)
    {
        foreach (var name in names)
        {
            var index = JObject.Parse(File.ReadAllText(Path.Combine(Folders.Content, name + ".json")));
            var pages = index["pages"]!.ToObject<string[]>()!.Select(Load).ToArray();
            var unit = (float)index["unit"]!;
            foreach (var (sprite, n) in index["sprites"]!.ToObject<Dictionary<string, float[]>>()!)
                _sprites.Add(sprite, (pages[(int)n[0]], SKRect.Create(n[1], n[2], n[3], n[4]), new SKPoint(n[5], n[6]), unit));
        }
    }

    /// <summary>Draws a sprite with its origin at the given point.</summary>
    /// <param name="unit">Pixels per world unit on the canvas.</param>
    public void Draw(SKCanvas canvas, string name, float x, float y, float unit, SKPaint? paint = null)
    {
        var (page, area, origin, pixels) = _sprites[name];
        var scale = unit / pixels;
        var target = SKRect.Create(x - origin.X * scale, y - origin.Y * scale, area.Width * scale, area.Height * scale);
        canvas.DrawImage(page, area, target, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }

    private static SKImage Load(string page)
    {
        using var pixels = PremultipliedPng.Read(Path.Combine(Folders.Content, page));
        return SKImage.FromBitmap(pixels);
    }
}
