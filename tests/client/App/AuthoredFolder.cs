using System.Text.RegularExpressions;
using Engine;
using Newtonsoft.Json.Linq;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>A copy of the game's content, which tests can edit as authors do.</summary>
public sealed partial class AuthoredFolder : IDisposable
{
    private static readonly string[] EditedFolders = ["data", "templates", "metagame"];

    public AuthoredFolder()
    {
        foreach (var folder in Directory.EnumerateDirectories(ContentFolder.Path).Select(System.IO.Path.GetFileName).Except(EditedFolders))
            Link(folder!);
        foreach (var document in Documents)
        {
            var copy = Find(document);
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(copy)!);
            File.Copy(System.IO.Path.Combine(ContentFolder.Path, document), copy);
        }
    }

    /// <summary>The files that tests can edit, which do not include the sandbox's. Paths are relative to the content folder.</summary>
    public static IEnumerable<string> Documents => EditedFolders
        .SelectMany(static folder => Directory.EnumerateFiles(System.IO.Path.Combine(ContentFolder.Path, folder), "*", SearchOption.AllDirectories))
        .Select(static file => System.IO.Path.GetRelativePath(ContentFolder.Path, file)).Where(static file => !file.Contains("sandbox"));

    public string Path { get; } = Directory.CreateTempSubdirectory().FullName;

    /// <summary>Returns the path of a document in the copy.</summary>
    public string Find(string document) => System.IO.Path.Combine(Path, document);

    /// <summary>Copies a troop under another name.</summary>
    public void AddTroop(string name, string original)
    {
        var text = File.ReadAllText(Find($"data/battle/troops/{original}.json"));
        File.WriteAllText(Find($"data/battle/troops/{name}.json"), text.Replace(original, name).Replace(Capital(original), Capital(name)));

        static string Capital(string name) => char.ToUpperInvariant(name[0]) + name[1..];
    }

    /// <summary>Adds those examples from the authors' guide that say which file they belong to.</summary>
    public void AddExamples()
    {
        if (TestGame.Library.Find<CardData>("torchbearer") == null)
            AddTroop("torchbearer", original: "swordsman");
        foreach (Match addition in ExamplePattern().Matches(File.ReadAllText(System.IO.Path.Combine(ContentFolder.Path, "README.md"))))
            Add(addition.Groups["file"].Value, addition.Groups["place"].Value, addition.Groups["text"].Value.Trim().TrimEnd(','));
    }

    /// <summary>Adds to a JSON document. Existing values stay.</summary>
    /// <param name="place">The path of the objects or lists to add to.</param>
    /// <param name="text">Keys with their values for an object, or a value for a list.</param>
    public void Add(string document, string place, string text)
    {
        var root = JToken.Parse(File.ReadAllText(Find(document)));
        foreach (var target in root.SelectTokens(place).ToList())
        {
            if (target is JArray list)
            {
                var item = JToken.Parse(text);
                if (!list.Any(other => JToken.DeepEquals(other, item)
                    || item is JObject { First: JProperty first } && JToken.DeepEquals(other[first.Name], first.Value)))
                    list.Add(item);
                continue;
            }
            foreach (var added in JObject.Parse($"{{{text}}}").Properties().Where(added => target[added.Name] == null))
            {
                // Other additions may have taken this number.
                if (added.Value is JObject { } value && value["number"] != null)
                    value["number"] = target.Values().OfType<JObject>().Max(static other => (int)other["number"]!) + 1;
                ((JObject)target).Add(added);
            }
        }
        File.WriteAllText(Find(document), root.ToString());
    }

    public void Dispose() => Directory.Delete(Path, recursive: true);

    private void Link(string folder)
    {
        var source = System.IO.Path.Combine(ContentFolder.Path, folder);
        if (!OperatingSystem.IsWindows())
        {
            Directory.CreateSymbolicLink(Find(folder), source);
            return;
        }
        // Copies the files instead because not every user can create links on Windows.
        foreach (var file in Directory.EnumerateFiles(source, "*", SearchOption.AllDirectories))
        {
            var copy = Find(System.IO.Path.GetRelativePath(ContentFolder.Path, file));
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }

    [GeneratedRegex(@"^ *```json (?<file>\S+) (?<place>\S+)\n(?<text>.*?)^ *```", RegexOptions.Multiline | RegexOptions.Singleline)]
    private static partial Regex ExamplePattern();
}
