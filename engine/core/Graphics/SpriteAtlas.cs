/*
 * Turns a JSON index and the PNG pages beside it into sprites that are looked up by name. Load
 * builds an atlas in one pass: it parses the index, reads the page headers, checks them against
 * the index, then fills the sprites, their pressed variants and the timings. The first problem
 * found ends the load with a ContentException, so callers never receive a partly filled atlas.
 * LoadAll is lazy: an atlas is read only when the caller's enumeration reaches it, and enumerating
 * again reads it again.
 */
using System.Numerics;
using Engine.Content;
using Newtonsoft.Json;

namespace Engine.Graphics;

/// <summary>A texture atlas: sprites that share pages.</summary>
public sealed class SpriteAtlas
{
    private readonly Dictionary<string, Sprite> _sprites = [];
    private readonly Dictionary<string, float[]> _timings = [];

    private SpriteAtlas(string name) => Name = name;

    public string Name { get; }

    public IReadOnlyCollection<Sprite> Sprites => _sprites.Values;

    /// <summary>For each movement of a figure: its length in seconds, followed by the time at which each frame appears.</summary>
    public IReadOnlyDictionary<string, float[]> Timings => _timings;

    /// <summary>
    /// Throws for an unknown name instead of returning null, so optional sprites need a check with
    /// Has first.
    /// </summary>
    public Sprite this[string name] => _sprites.TryGetValue(name, out var sprite)
        ? sprite
        : throw CreateError(Name, $"there is no sprite '{name}'.");

    public bool Has(string name) => _sprites.ContainsKey(name);

    /// <summary>Reads all atlases in a folder. Returns none if the folder does not exist.</summary>
    public static IEnumerable<SpriteAtlas> LoadAll(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal).Select(Load) : [];

    /// <summary>Reads the index of an atlas and the sizes of its pages. The window loads the pixels.</summary>
    public static SpriteAtlas Load(string path)
    {
        var atlas = new SpriteAtlas(Path.GetFileNameWithoutExtension(path));
        var index = ReadIndex(path);
        // Written as a negation so that NaN fails too. An index without a unit has 0 here and is
        // also rejected; Sprite.Size divides by this value.
        if (!(index.Unit > 0))
            throw CreateError(path, "its 'unit' must be above 0.");
        // The array makes each page entry be read once, so sprites with the same page number share
        // one page object.
        var pages = index.Pages.Select(ReadPage).ToArray();
        // Zip stops at the shorter list, so pages without an entry in the sizes are not compared.
        foreach (var (page, size) in pages.Zip(index.Sizes ?? []))
        {
            if (size is not [var width, var height] || (page.Width, page.Height) != (width, height))
            {
                throw CreateError(
                    path,
                    $"its page '{Path.GetFileName(page.Path)}' is {page.Width} x {page.Height} pixels large instead of {string.Join(" x ", size)}.");
            }
        }
        foreach (var (name, numbers) in index.Sprites)
        {
            // The order is page number, x, y, width, height, origin x and y, then optionally the
            // left, top, right and bottom borders.
            if (numbers.Length is not (7 or 11))
                throw CreateError(path, $"sprite '{name}' has {numbers.Length} numbers instead of 7 or 11.");
            var corner = new Vector2(numbers[1], numbers[2]);
            // A page number outside the array gives null and fails here as well. Touching the edge
            // is allowed: on a page 256 wide, x 200 with width 56 passes, but width 57 does not.
            if (pages.ElementAtOrDefault((int)numbers[0]) is not { } page || corner.X + numbers[3] > page.Width || corner.Y + numbers[4] > page.Height)
                throw CreateError(path, $"sprite '{name}' extends beyond its page.");
            atlas._sprites.Add(name, new Sprite
            {
                Name = name,
                Page = page,
                Pixels = new Box(corner, corner + new Vector2(numbers[3], numbers[4])),
                Origin = new Vector2(numbers[5], numbers[6]),
                PixelsPerUnit = index.Unit,
                Borders = numbers.Length > 7 ? new SliceBorders(numbers[7], numbers[8], numbers[9], numbers[10]) : null,
            });
        }
        // Needs a second pass because "ok_pressed" may come after "ok" in the index.
        foreach (var sprite in atlas.Sprites)
            sprite.Pressed = atlas._sprites.GetValueOrDefault(sprite.Name + "_pressed");
        foreach (var (name, times) in index.Clips ?? [])
            atlas._timings.Add(name, times is [> 0, _, ..] ? times : throw CreateError(path, $"clip '{name}' needs its length and the time of each frame."));
        return atlas;

        ImagePage ReadPage(string name) =>
            ImagePage.ReadInfo(Path.Combine(Path.GetDirectoryName(path)!, name))
            ?? throw CreateError(path, $"its page '{name}' is not a complete PNG file of up to {ImagePage.MaxSize} x {ImagePage.MaxSize} pixels.");
    }

    private static AtlasIndex ReadIndex(string path)
    {
        try
        {
            // Json.NET leaves absent members null despite their non-nullable types, and returns
            // null for an empty file, so both cases are checked here.
            return JsonConvert.DeserializeObject<AtlasIndex>(File.ReadAllText(path)) is { Pages: not null, Sprites: not null } index
                ? index
                : throw CreateError(path, "is not the index of an atlas.");
        }
        catch (JsonException error)
        {
            throw CreateError(path, error.Message, error);
        }
    }

    // These files are generated, so authors should not correct them by hand.
    private static ContentException CreateError(string path, string problem, Exception? cause = null) =>
        new($"art/{Path.GetFileNameWithoutExtension(path)}.json: {problem} Generate it again with tools/art.", cause);

    private sealed record AtlasIndex(float Unit, string[] Pages, int[][]? Sizes, Dictionary<string, float[]> Sprites, Dictionary<string, float[]>? Clips);
}
