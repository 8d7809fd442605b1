using System.Text.Json;
using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Reads written atlases as the game does.</summary>
public sealed class AtlasReader
{
    private readonly Dictionary<string, (SKImage Page, SKRect Area, SKPoint Origin, float Unit)> _sprites = [];

    public AtlasReader(params IEnumerable<string> names)
    {
        foreach (var name in names)
        {
            using var index = JsonDocument.Parse(File.ReadAllText(Path.Combine(Folders.Content, name + ".json")));
            var pages = index.RootElement.GetProperty("pages").EnumerateArray().Select(p => Load(p.GetString()!)).ToArray();
            var unit = index.RootElement.GetProperty("unit").GetSingle();
            foreach (var sprite in index.RootElement.GetProperty("sprites").EnumerateObject())
            {
                var n = sprite.Value.EnumerateArray().Select(v => v.GetSingle()).ToArray();
                _sprites.Add(sprite.Name, (pages[(int)n[0]], SKRect.Create(n[1], n[2], n[3], n[4]), new SKPoint(n[5], n[6]), unit));
            }
        }
    }

    /// <summary>Draws a sprite with its origin on a point.</summary>
    /// <param name="unit">Pixels of one world unit on the canvas.</param>
    public void Draw(SKCanvas canvas, string name, float x, float y, float unit, SKPaint? paint = null)
    {
        var (page, area, origin, pixels) = _sprites[name];
        var scale = unit / pixels;
        canvas.DrawImage(page, area, SKRect.Create(x - origin.X * scale, y - origin.Y * scale, area.Width * scale, area.Height * scale), new SKSamplingOptions(SKFilterMode.Linear), paint);
    }

    private static SKImage Load(string page)
    {
        using var pixels = PlainPng.Read(Path.Combine(Folders.Content, page));
        return SKImage.FromBitmap(pixels);
    }
}
