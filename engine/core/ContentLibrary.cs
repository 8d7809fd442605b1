using System.Reflection;
using Engine.Animation;
using Engine.Audio;
using Engine.Graphics;

namespace Engine.Content;

/// <summary>All data and templates of a program. Any number of hosts can share a library.</summary>
public sealed class ContentLibrary
{
    private readonly ContentReader _content;

    private ContentLibrary(ContentReader content) => _content = content;

    /// <summary>The content folder of this library.</summary>
    public string Folder { get => field ?? ContentFolder.Path; private init; }

    public IReadOnlyDictionary<string, Template> Templates => _content.Templates;

    /// <summary>Problems that do not prevent loading, such as missing sprites and sounds, each with its location.</summary>
    public IReadOnlyList<string> Warnings => _content.Warnings;

    /// <summary>Reads a content folder: its data and templates, and the lists of its sprites and sounds.</summary>
    /// <param name="assemblies">The assemblies with the types of data and components, in addition to the engine.</param>
    public static ContentLibrary Load(string folder, params Assembly[] assemblies) => Load(folder, [""], assemblies);

    /// <summary>Reads only some subfolders of the data and templates, for programs that lack the types used in the others.</summary>
    /// <param name="subfolders">The names of subfolders. A full path adds a folder that is somewhere else.</param>
    public static ContentLibrary Load(string folder, string[] subfolders, params Assembly[] assemblies) => Load(folder, subfolders, assemblies, null);

    /// <summary>Reads only some subfolders and passes one template to a callback before the others are built.</summary>
    /// <param name="priorityTemplate">The name of the template that is needed first, and a callback that receives it on the calling thread.</param>
    public static ContentLibrary Load(string folder, string[] subfolders, Assembly[] assemblies, (string Name, Action<Template> OnRead)? priorityTemplate)
    {
        var (reader, warnings) = (new ContentReader(assemblies) { PriorityTemplate = priorityTemplate }, new List<string>());
        // Loads sprites and sounds while the data and templates are parsed. If parsing fails, only that error is reported.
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

    /// <summary>Returns the data files in the given subfolders, followed by the template files.</summary>
    public static IEnumerable<string> ListFiles(string folder, params string[] subfolders)
    {
        // Skips hidden files, which authors' programs create for backups and notes. Names that begin with a dot are checked separately
        // because Windows does not hide them.
        var options = new EnumerationOptions { RecurseSubdirectories = true, MatchCasing = MatchCasing.CaseInsensitive };
        return new[] { ("data", "*.json"), ("templates", "*.xml") }
            .SelectMany(kind => subfolders.Select(part => (Folder: Path.Combine(folder, kind.Item1, part), Pattern: kind.Item2)))
            .Where(kind => Directory.Exists(kind.Folder))
            .SelectMany(kind => Directory.EnumerateFiles(kind.Folder, kind.Pattern, options)
                .Where(file => !file[kind.Folder.Length..].Contains(Path.DirectorySeparatorChar + "."))
                .Order(StringComparer.Ordinal));
    }

    /// <summary>Parses JSON data and XML templates. Several templates in one string need a common &lt;Templates&gt; element.</summary>
    public static ContentLibrary Parse(string[] texts, params Assembly[] assemblies)
    {
        var reader = new ContentReader(assemblies);
        reader.Read(texts.Select((text, i) => new ContentFile($"text {i + 1}", text)), []);
        return new ContentLibrary(reader);
    }

    /// <summary>Reads a JSON file in the content folder as a single record. As in other data, everything that it refers to must exist.</summary>
    /// <param name="isCaseSensitive">Whether the case of keys matters. Set this if other code also reads the file.</param>
    public AuthoredFile<T> Read<T>(string folder, string file, bool isCaseSensitive = false) =>
        _content.ReadRecord<T>(ContentFile.Load(folder, Path.Combine(folder, file)), isCaseSensitive);

    /// <summary>Returns the text of a content file. Throws if the file is missing or unreadable.</summary>
    public static string ReadText(string folder, string file) => ContentFile.Load(folder, Path.Combine(folder, file)).Text;

    /// <summary>Returns the data with the given name, or null.</summary>
    public T? Find<T>(string name) where T : DataAsset => (T?)_content.Find(name, typeof(T));

    /// <summary>Returns the data with the given name. Throws if there is none.</summary>
    public T Get<T>(string name) where T : DataAsset => Find<T>(name) ?? throw new KeyNotFoundException($"There is no {typeof(T).Name} '{name}'.");

    /// <summary>Returns the data of a type, limited to names that start with the given prefix and an underscore. There may be none.</summary>
    public AssetsByPrefix<T> GetByPrefix<T>(string name) where T : DataAsset => new(name, _content);

    /// <summary>Throws if one of the given types of data or components does not occur in any file, which means that a file is missing.</summary>
    public void Require(IEnumerable<Type> types)
    {
        var existing = _content.Assets
            .Select(static asset => asset.GetType())
            .Concat(Templates.Values.SelectMany(static template => template.ComponentTypes))
            .ToHashSet();
        foreach (var type in types.Where(type => !type.IsAbstract && !existing.Contains(type)))
        {
            var isData = type.IsAssignableTo(typeof(DataAsset));
            throw new ContentException(isData ? $"data: no file has a {type.Name}." : $"templates: no file has a <{type.Name}>.");
        }
    }

    /// <summary>Returns all data of a type, in the order of the files.</summary>
    public IEnumerable<T> All<T>() => _content.Assets.OfType<T>();

    /// <summary>Returns the template with the given name. Throws if there is none.</summary>
    public Template Template(string name) =>
        Templates.GetValueOrDefault(name) ?? throw new ContentException($"templates: there is no '{name}'{Spelling.Suggest(name, Templates.Keys)}");

    private static IEnumerable<DataAsset> LoadAssets(string folder, List<string> warnings)
    {
        var atlases = SpriteAtlas.LoadAll(Path.Combine(folder, "art")).ToArray();
        var sprites = atlases.SelectMany(static atlas => atlas.Sprites);
        var sounds = AudioClip.LoadAll(Path.Combine(folder, "sound"), warnings);
        foreach (var asset in sprites.Concat<DataAsset>(FrameClips.Create(atlases)).Concat(sounds))
            yield return asset;
    }
}
