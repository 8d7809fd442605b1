using System.Reflection;
using Engine.Animation;
using Engine.Audio;
using Engine.Graphics;

namespace Engine.Content;

/// <summary>All data and templates that a program works with: read once, never changed, shared by any number of hosts.</summary>
public sealed class ContentLibrary
{
    private readonly ContentReader _content;

    private ContentLibrary(ContentReader content) => _content = content;

    /// <summary>The content folder that it belongs to.</summary>
    public string Folder { get => field ?? ContentFolder.Path; private init; }

    /// <summary>All templates by name.</summary>
    public IReadOnlyDictionary<string, Template> Templates => _content.Templates;

    /// <summary>What is still to be drawn or played, each with its place and what stands in for it.</summary>
    public IReadOnlyList<string> Warnings => _content.Warnings;

    /// <summary>Reads a content folder: its data and templates, and the names of its pictures and sounds.</summary>
    /// <param name="folder">The content folder.</param>
    /// <param name="assemblies">Where the types of data and components are found, besides the engine's own.</param>
    public static ContentLibrary Load(string folder, params Assembly[] assemblies) => Load(folder, [""], assemblies);

    /// <summary>Reads only some of the folders in which data and templates lie, for programs that do without the others' types.</summary>
    /// <param name="subfolders">Names of such folders; a full path adds one from elsewhere.</param>
    public static ContentLibrary Load(string folder, string[] subfolders, params Assembly[] assemblies) => Load(folder, subfolders, assemblies, null);

    /// <summary>The same, for programs that need one template while the rest is still being read.</summary>
    /// <param name="priorityTemplate">Its name, and what to do with it on the thread that reads.</param>
    public static ContentLibrary Load(string folder, string[] subfolders, Assembly[] assemblies, (string Name, Action<Template> Take)? priorityTemplate)
    {
        var (reader, warnings) = (new ContentReader(assemblies) { PriorityTemplate = priorityTemplate }, new List<string>());
        // Made at the same time, but a mistake in data and templates is the first to be told.
        var assets = Task.Run(() => LoadAssets(folder, warnings).ToArray());
        try
        {
            reader.Read(ListFiles(folder, subfolders).Select(file => ContentFile.Load(folder, file)), Await());
        }
        finally
        {
            Task.WaitAny(assets);
        }
        reader.Warnings.InsertRange(0, warnings);
        var clips = new ClipMistakes(reader.Templates.Values);
        if (clips.FindInTemplates().FirstOrDefault() is { } mistake)
            throw mistake;
        reader.Warnings.AddRange(clips.FindInOtherClips(reader.Assets.OfType<Clip>()).Select(static warning => warning.Message));
        return new ContentLibrary(reader) { Folder = folder };

        IEnumerable<DataAsset> Await()
        {
            foreach (var asset in assets.GetAwaiter().GetResult())
                yield return asset;
        }
    }

    /// <summary>The files with data and templates in some of the folders in which these lie, data first.</summary>
    public static IEnumerable<string> ListFiles(string folder, params string[] subfolders)
    {
        // Hidden files: authors' programs leave copies and notes of their own. On Windows only a dot before the name of the file or its folder tells.
        var options = new EnumerationOptions { RecurseSubdirectories = true, MatchCasing = MatchCasing.CaseInsensitive };
        return new[] { ("data", "*.json"), ("templates", "*.xml") }
            .SelectMany(kind => subfolders.Select(part => (Folder: Path.Combine(folder, kind.Item1, part), Pattern: kind.Item2)))
            .Where(kind => Directory.Exists(kind.Folder))
            .SelectMany(kind => Directory.EnumerateFiles(kind.Folder, kind.Pattern, options).Where(file => !file[kind.Folder.Length..].Contains(Path.DirectorySeparatorChar + ".")).Order(StringComparer.Ordinal));
    }

    /// <summary>Reads JSON data and XML templates from texts; templates may lie together in one &lt;Templates&gt;.</summary>
    public static ContentLibrary Parse(string[] texts, params Assembly[] assemblies)
    {
        var reader = new ContentReader(assemblies);
        reader.Read(texts.Select((text, i) => new ContentFile($"text {i + 1}", text)), []);
        return new ContentLibrary(reader);
    }

    /// <summary>Reads a JSON file of the content folder as one record, as strictly as data: what it names must be there.</summary>
    /// <param name="isCaseSensitive">Whether capital letters in keys count, because others read the file as well.</param>
    public AuthoredFile<T> Read<T>(string folder, string file, bool isCaseSensitive = false) => _content.ReadRecord<T>(ContentFile.Load(folder, Path.Combine(folder, file)), isCaseSensitive);

    /// <summary>Reads a text of the content folder as it is; fails when it is missing or cannot be read.</summary>
    public static string ReadText(string folder, string file) => ContentFile.Load(folder, Path.Combine(folder, file)).Text;

    /// <summary>The data with a name, or null.</summary>
    public T? Find<T>(string name) where T : DataAsset => (T?)_content.Find(name, typeof(T));

    /// <summary>The data with a name; fails when there is none.</summary>
    public T Get<T>(string name) where T : DataAsset => Find<T>(name) ?? throw new KeyNotFoundException($"There is no {typeof(T).Name} '{name}'.");

    /// <summary>The data of a type whose names begin alike; it may have no members.</summary>
    public AssetsByPrefix<T> GetByPrefix<T>(string name) where T : DataAsset => new(name, _content);

    /// <summary>Fails when there is nothing of a type of data, or no template with a type of component: then a file is missing.</summary>
    public void Require(IEnumerable<Type> types)
    {
        var existing = _content.Assets.Select(static asset => asset.GetType()).Concat(Templates.Values.SelectMany(static template => template.ComponentTypes)).ToHashSet();
        foreach (var type in types.Where(type => !type.IsAbstract && !existing.Contains(type)))
            throw new ContentException(type.IsAssignableTo(typeof(DataAsset)) ? $"data: no file has a {type.Name}." : $"templates: no file has a <{type.Name}>.");
    }

    /// <summary>All data of a type, in the order of the files.</summary>
    public IEnumerable<T> All<T>() => _content.Assets.OfType<T>();

    /// <summary>The template with a name; fails when there is none.</summary>
    public Template Template(string name) => Templates.GetValueOrDefault(name) ?? throw new ContentException($"templates: there is no '{name}'{Spelling.Suggest(name, Templates.Keys)}");

    private static IEnumerable<DataAsset> LoadAssets(string folder, List<string> warnings)
    {
        var atlases = SpriteAtlas.LoadAll(Path.Combine(folder, "art")).ToArray();
        foreach (var asset in atlases.SelectMany(static atlas => atlas.Sprites).Concat<DataAsset>(FrameClips.Create(atlases)).Concat(AudioClip.LoadAll(Path.Combine(folder, "sound"), warnings)))
            yield return asset;
    }
}
