using System.Buffers.Binary;
using System.Numerics;
using Newtonsoft.Json;

namespace Engine.Graphics;

/// <summary>Sprites that were packed onto common pages.</summary>
public sealed class SpriteAtlas
{
    private readonly Dictionary<string, Sprite> _sprites = [];

    private SpriteAtlas(string name) => Name = name;

    public string Name { get; }

    public IReadOnlyCollection<Sprite> Sprites => _sprites.Values;

    /// <summary>Reads all atlases of a folder; none when there is no such folder.</summary>
    public static IEnumerable<SpriteAtlas> LoadAll(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal).Select(Load) : [];

    public Sprite this[string name] => _sprites.TryGetValue(name, out var sprite)
        ? sprite
        : throw new KeyNotFoundException($"Atlas '{Name}' has no sprite '{name}'.");

    /// <summary>Reads an atlas' index; of the pages only their sizes are read, the window loads their pixels.</summary>
    public static SpriteAtlas Load(string path)
    {
        var atlas = new SpriteAtlas(Path.GetFileNameWithoutExtension(path));
        var index = JsonConvert.DeserializeObject<Index>(File.ReadAllText(path)) ?? throw new InvalidDataException($"{path} is empty.");
        var pages = index.Pages.Select(name => ReadPage(Path.Combine(Path.GetDirectoryName(path)!, name))).ToArray();
        foreach (var (name, values) in index.Sprites)
        {
            if (values.Length is not (7 or 11))
                throw new InvalidDataException($"{path}: sprite '{name}' has {values.Length} numbers in place of 7 or 11.");
            var corner = new Vector2(values[1], values[2]);
            Cuts? cuts = values.Length > 7 ? new Cuts(values[7], values[8], values[9], values[10]) : null;
            atlas._sprites.Add(name, new Sprite
            {
                Name = name,
                Page = pages[(int)values[0]],
                Pixels = new Box(corner, corner + new Vector2(values[3], values[4])),
                Origin = new Vector2(values[5], values[6]),
                Unit = index.Unit,
                Cuts = cuts,
            });
        }
        foreach (var sprite in atlas.Sprites)
            sprite.Pressed = atlas._sprites.GetValueOrDefault(sprite.Name + "_pressed");
        return atlas;
    }

    private static ImagePage ReadPage(string path)
    {
        Span<byte> head = stackalloc byte[24];
        using var file = File.OpenRead(path);
        file.ReadExactly(head);
        return new ImagePage(path, BinaryPrimitives.ReadInt32BigEndian(head[16..]), BinaryPrimitives.ReadInt32BigEndian(head[20..]));
    }

    private sealed record Index(float Unit, string[] Pages, Dictionary<string, float[]> Sprites);
}
