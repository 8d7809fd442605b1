using System.Numerics;
using Newtonsoft.Json;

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
        var index = JsonConvert.DeserializeObject<AtlasIndex>(File.ReadAllText(path)) ?? throw new InvalidDataException($"{path} is empty.");
        var pages = index.Pages.Select(ReadPage).ToArray();
        foreach (var (name, numbers) in index.Sprites)
        {
            if (numbers.Length is not (7 or 11))
                throw new InvalidDataException($"{path}: sprite '{name}' has {numbers.Length} numbers in place of 7 or 11.");
            var corner = new Vector2(numbers[1], numbers[2]);
            atlas._sprites.Add(name, new Sprite
            {
                Name = name,
                Page = pages[(int)numbers[0]],
                Pixels = new Box(corner, corner + new Vector2(numbers[3], numbers[4])),
                Origin = new Vector2(numbers[5], numbers[6]),
                Unit = index.Unit,
                Cuts = numbers.Length > 7 ? new Cuts(numbers[7], numbers[8], numbers[9], numbers[10]) : null,
            });
        }
        foreach (var sprite in atlas.Sprites)
            sprite.Pressed = atlas._sprites.GetValueOrDefault(sprite.Name + "_pressed");
        foreach (var (name, times) in index.Clips ?? [])
            atlas._timings.Add(name, times);
        return atlas;

        ImagePage ReadPage(string name) =>
            ImagePage.Find(Path.Combine(Path.GetDirectoryName(path)!, name)) ?? throw new InvalidDataException($"{path}: '{name}' is no PNG file.");
    }

    private sealed record AtlasIndex(float Unit, string[] Pages, Dictionary<string, float[]> Sprites, Dictionary<string, float[]>? Clips);
}
