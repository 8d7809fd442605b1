using System.Text;
using Newtonsoft.Json.Linq;
using SkiaSharp;

namespace Taloran.Art.Atlases;

/// <summary>Sprites that are packed onto pages, with an index that the game reads.</summary>
/// <param name="Unit">Pixels per world unit, or per design unit of the interface.</param>
public sealed record Atlas(string Name, float Unit)
{
    /// <summary>Maximum width and height of a page in pixels. A sprite that is larger gets a larger page.</summary>
    public int PageSize { get; init; } = 2048;

    /// <summary>Whether transparent borders are removed. Interface parts keep theirs because the layout uses their full size.</summary>
    public bool TrimsBorders { get; init; } = true;

    /// <summary>Whether to limit each page to 256 colours, which makes the files much smaller and faster to read.</summary>
    public bool UsesPalette { get; init; }

    /// <summary>A hash of the sources that the sprites are drawn from. See <see cref="IsCurrent"/>.</summary>
    public string SourceHash { get; init; } = "";

    /// <summary>For each clip: its length in seconds, followed by the time at which each frame appears.</summary>
    public IReadOnlyDictionary<string, float[]> Clips { get; init; } = new Dictionary<string, float[]>();

    /// <summary>Whether the atlas on disk was generated from the current sources.</summary>
    public bool IsCurrent => File.Exists(IndexPath) && File.ReadAllText(IndexPath).Contains(SourceHashLine);

    private string IndexPath => Path.Combine(Folders.Content, Name + ".json");

    private string SourceHashLine => $"\"source\": \"{SourceHash}\",\n";

    /// <summary>
    /// Writes the atlas. Existing sprites keep their positions unless their size has changed, so that a new sprite
    /// usually changes only one page.
    /// </summary>
    public void Write(IEnumerable<Sprite> sprites)
    {
        var oldPositions = ReadPositions();
        var pages = new List<Page>();
        var entries = new SortedDictionary<string, string>(StringComparer.Ordinal);
        var added = new List<Sprite>();
        var drawn = sprites.Select(s => TrimsBorders ? s.Trim() : s).OrderByDescending(s => s.Pixels.Height).ThenBy(s => s.Name, StringComparer.Ordinal).ToList();
        CheckNames([.. drawn.Select(static s => s.Name)], oldPositions.Keys);
        foreach (var sprite in drawn)
        {
            if (!oldPositions.TryGetValue(sprite.Name, out var old) || old.Area.Size != sprite.Pixels.Info.Size)
            {
                added.Add(sprite);
                continue;
            }

            while (pages.Count <= old.Page)
                pages.Add(NewPage(pages.Count));
            pages[old.Page].AddAt(sprite, old.Area.Location);
            entries.Add(sprite.Name, FormatEntry(sprite, old.Page, old.Area.Location));
        }

        foreach (var sprite in added)
        {
            var position = default(SKPointI);
            var page = pages.FindIndex(p => p.TryAdd(sprite, out position));
            if (page < 0)
            {
                page = pages.Count;
                pages.Add(NewPage(page));
                pages[page].TryAdd(sprite, out position);
            }

            entries.Add(sprite.Name, FormatEntry(sprite, page, position));
        }

        var written = 0;
        Parallel.ForEach(pages, Parallelism.Options, page => Interlocked.Add(ref written, page.Write(UsesPalette) ? 1 : 0));
        for (var i = pages.Count; File.Exists(PagePath(i)); i++)
            File.Delete(PagePath(i));

        var index = new StringBuilder("{\n");
        if (SourceHash != "")
            index.Append(SourceHashLine);
        if (Clips.Count > 0)
        {
            var clips = Clips.Select(c => $"\"{c.Key}\": [{string.Join(", ", c.Value.Select(t => t.ToString("0.###")))}]");
            index.Append("\"clips\": {\n").AppendJoin(",\n", clips).Append("\n},\n");
        }

        var files = string.Join(", ", pages.Select(p => $"\"{p.Name}\""));
        var sizes = string.Join(", ", pages.Select(p => $"[{p.Size.Width}, {p.Size.Height}]"));
        index.Append($"\"unit\": {Unit},\n\"pages\": [{files}],\n\"sizes\": [{sizes}],\n\"sprites\": {{\n");
        index.AppendJoin(",\n", entries.Select(e => $"\"{e.Key}\": {e.Value}")).Append("\n}\n}\n");
        AtomicFile.Write(IndexPath, index.ToString());
        Console.WriteLine($"{Name}: {entries.Count} sprites on {pages.Count} pages, {written} of them written");
    }

    /// <summary>
    /// Checks that the names of the sprites are unique across all atlases because the game finds sprites by name
    /// alone. Also checks that the atlas does not overwrite another one with the same name.
    /// </summary>
    private void CheckNames(string[] names, ICollection<string> existing)
    {
        if (names.CountBy(static name => name).FirstOrDefault(static name => name.Value > 1).Key is { } duplicate)
            throw new ArgumentException($"Two images are called '{duplicate}'.");
        if (existing.Count > 0 && !names.Any(existing.Contains))
            throw new ArgumentException(
                $"{Name}.json in content/art contains other images, such as '{existing.First()}'. " +
                $"Choose another name than '{Name}'. If you have only renamed the images, delete that file first.");
        foreach (var path in Directory.GetFiles(Folders.Content, "*.json").Where(p => p != IndexPath))
        {
            var sprites = (JObject)JObject.Parse(File.ReadAllText(path))["sprites"]!;
            if (names.FirstOrDefault(sprites.ContainsKey) is { } taken)
                throw new ArgumentException($"The image '{taken}' is already in content/art/{Path.GetFileName(path)}.");
        }
    }

    private string PagePath(int page) => Path.Combine(Folders.Content, $"{Name}-{page}.png");

    private Page NewPage(int page) => new(PagePath(page), PageSize);

    private Dictionary<string, (int Page, SKRectI Area)> ReadPositions()
    {
        if (!File.Exists(IndexPath))
            return [];
        return JObject.Parse(File.ReadAllText(IndexPath))["sprites"]!.ToObject<Dictionary<string, float[]>>()!
            .ToDictionary(s => s.Key, s => ((int)s.Value[0], SKRectI.Create((int)s.Value[1], (int)s.Value[2], (int)s.Value[3], (int)s.Value[4])));
    }

    private static string FormatEntry(Sprite sprite, int page, SKPointI position)
    {
        var borders = sprite.Borders is { } c ? $", {c.Left}, {c.Top}, {c.Right}, {c.Bottom}" : "";
        return $"[{page}, {position.X}, {position.Y}, {sprite.Pixels.Width}, {sprite.Pixels.Height}, {sprite.Origin.X:0.##}, {sprite.Origin.Y:0.##}{borders}]";
    }
}
