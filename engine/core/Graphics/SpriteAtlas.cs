using System.Numerics;
using System.Text.Json;

namespace Engine.Graphics;

/// <summary>Sprites that were packed onto common pages.</summary>
public sealed class SpriteAtlas
{
    private readonly Dictionary<string, Sprite> _sprites = [];
    private readonly Dictionary<string, float[]> _timings = [];

    private SpriteAtlas(string name) => Name = name;

    public string Name { get; }

    public IReadOnlyCollection<Sprite> Sprites => _sprites.Values;

    /// <summary>For each movement of a figure its length, followed by the second at which each of its frames appears.</summary>
    public IReadOnlyDictionary<string, float[]> Timings => _timings;

    public Sprite this[string name] => _sprites.TryGetValue(name, out var sprite)
        ? sprite
        : throw new KeyNotFoundException($"Atlas '{Name}' has no sprite '{name}'.");

    /// <summary>Reads all atlases of a folder; none when there is no such folder.</summary>
    public static IEnumerable<SpriteAtlas> LoadAll(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal).Select(Load) : [];

    /// <summary>Reads an atlas' index; of the pages only their sizes are read, the window loads their pixels.</summary>
    public static SpriteAtlas Load(string path)
    {
        var atlas = new SpriteAtlas(Path.GetFileNameWithoutExtension(path));
        using var index = JsonDocument.Parse(File.ReadAllBytes(path));
        var root = index.RootElement;
        var unit = root.GetProperty("unit").GetSingle();
        var pages = root.GetProperty("pages").EnumerateArray().Select(page => ReadPage(page.GetString()!)).ToArray();
        Span<float> numbers = stackalloc float[11];
        foreach (var entry in root.GetProperty("sprites").EnumerateObject())
        {
            var count = entry.Value.GetArrayLength();
            if (count is not (7 or 11))
                throw new InvalidDataException($"{path}: sprite '{entry.Name}' has {count} numbers in place of 7 or 11.");
            for (var i = 0; i < count; i++)
                numbers[i] = entry.Value[i].GetSingle();
            var corner = new Vector2(numbers[1], numbers[2]);
            atlas._sprites.Add(entry.Name, new Sprite
            {
                Name = entry.Name,
                Page = pages[(int)numbers[0]],
                Pixels = new Box(corner, corner + new Vector2(numbers[3], numbers[4])),
                Origin = new Vector2(numbers[5], numbers[6]),
                Unit = unit,
                Cuts = count > 7 ? new Cuts(numbers[7], numbers[8], numbers[9], numbers[10]) : null,
            });
        }
        foreach (var sprite in atlas.Sprites)
            sprite.Pressed = atlas._sprites.GetValueOrDefault(sprite.Name + "_pressed");
        if (root.TryGetProperty("clips", out var clips))
        {
            foreach (var clip in clips.EnumerateObject())
                atlas._timings.Add(clip.Name, [.. clip.Value.EnumerateArray().Select(time => time.GetSingle())]);
        }
        return atlas;

        ImagePage ReadPage(string name) =>
            ImagePage.Find(Path.Combine(Path.GetDirectoryName(path)!, name)) ?? throw new InvalidDataException($"{path}: '{name}' is no PNG file.");
    }
}
