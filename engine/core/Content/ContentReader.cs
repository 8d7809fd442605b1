using System.Reflection;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>Reads all data and templates: first everything that has a name, then what it refers to.</summary>
internal sealed class ContentReader(IEnumerable<Assembly> assemblies) : INames
{
    private readonly ContentTypes _types = new(assemblies);
    private readonly Dictionary<(Type Kind, string Name), DataAsset> _assets = [];
    private readonly List<DataAsset> _order = [];
    private readonly List<Action> _fills = [];
    private readonly List<Action> _checks = [];
    private readonly Dictionary<string, Template> _templates = [];
    private readonly List<(ContentFile File, string Type)> _patterns = [];

    public List<string> Gaps { get; } = [];

    /// <summary>The template to build before all others, and who waits for it.</summary>
    public (string Name, Action<Template> Take)? First { get; init; }

    public IReadOnlyList<DataAsset> Assets => _order;

    public IReadOnlyDictionary<string, Template> Templates => _templates;

    /// <param name="files">Data and templates.</param>
    /// <param name="made">Data that is made from other files, once all of these could be read.</param>
    public void Read(IEnumerable<ContentFile> files, IEnumerable<DataAsset> made)
    {
        var templates = new TemplateReader(this, _types);
        foreach (var file in files)
        {
            if (file.Name.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) || file.Text.AsSpan().TrimStart().StartsWith("<"))
                ListTemplates(file, templates);
            else
                ListData(file);
        }
        foreach (var asset in made)
        {
            if (!_assets.TryAdd((KindOf(asset.GetType()), asset.Name), asset))
                throw new ContentException($"There is more than one {asset.GetType().Name} '{asset.Name}'.");
            _order.Add(asset);
        }
        foreach (var (file, type) in _patterns)
            FollowPatterns(file, type, templates);
        foreach (var fill in _fills)
            fill();
        if (First is { } first && _templates.TryGetValue(first.Name, out var wanted))
        {
            templates.Build(wanted);
            first.Take(wanted);
        }
        foreach (var template in _templates.Values)
            templates.Build(template);
        foreach (var check in _checks)
            check();
    }

    /// <summary>Reads a file that holds a single record.</summary>
    public AuthoredFile<T> ReadRecord<T>(ContentFile file, bool exact = false)
    {
        var source = Parse(file) as JObject ?? throw Fail(file, 1, "must hold keys and values.");
        var reader = new ValueReader(this, file.Name, "", source: source, exact: exact);
        return new AuthoredFile<T>((T)reader.Read(source, typeof(T), "")!, reader);
    }

    public bool Knows(Type type) => type == typeof(Template) || type.IsAssignableTo(typeof(DataAsset));

    public object? Find(string name, Type type)
    {
        if (type == typeof(Template))
            return _templates.GetValueOrDefault(name);
        return _assets.TryGetValue((KindOf(type), name), out var found) && type.IsInstanceOfType(found) ? found : null;
    }

    public IEnumerable<string> List(Type type) => type == typeof(Template) ? _templates.Keys : _assets.Values.Where(type.IsInstanceOfType).Select(static asset => asset.Name);

    public IEnumerable<DataAsset> FindFamily(string beginning, Type type)
    {
        var kind = KindOf(type);
        beginning += "_";
        return _assets.Where(asset => asset.Key.Kind == kind && asset.Key.Name.StartsWith(beginning, StringComparison.Ordinal)).Select(static asset => asset.Value);
    }

    /// <summary>The class right below <see cref="DataAsset"/>: names are unique within it.</summary>
    private static Type KindOf(Type type)
    {
        while (type.BaseType != typeof(DataAsset) && type.BaseType != null)
            type = type.BaseType;
        return type;
    }

    private static JToken Parse(ContentFile file)
    {
        try
        {
            // A text that looks like a date is still a text.
            using var reader = new JsonTextReader(new StringReader(file.Text)) { DateParseHandling = DateParseHandling.None };
            var content = JToken.Load(reader, new JsonLoadSettings { DuplicatePropertyNameHandling = DuplicatePropertyNameHandling.Error });
            // Whatever follows the last bracket is a mistake, which only shows when it is read.
            while (reader.Read())
            {
            }
            return content;
        }
        catch (JsonReaderException error)
        {
            var (line, problem) = JsonFault.Explain(error, file.Text);
            throw Fail(file, line, problem, error);
        }
    }

    private static ContentException Fail(ContentFile file, int line, string problem, Exception? cause = null) => new($"{file.Name}:{line}: {problem}", cause);

    private void ListData(ContentFile file)
    {
        var content = Parse(file);
        // Data of several types may lie together, each type with its entries.
        foreach (var group in content is JArray several ? several.AsEnumerable() : [content])
            ListData(file, group as JObject ?? throw Fail(file, LineOf(group), "must hold keys and values."));
    }

    private static int LineOf(JToken token) => ((IJsonLineInfo)token).LineNumber;

    private void ListData(ContentFile file, JObject entries)
    {
        if (entries["type"] is not JValue { Value: string typeName })
            throw Fail(file, LineOf(entries), "key 'type' is missing.");
        var type = _types.Find(typeName, typeof(DataAsset), problem => Fail(file, LineOf(entries["type"]!), problem))
            ?? throw Fail(file, LineOf(entries["type"]!), $"key 'type': there is no data called {typeName}{Spelling.Guess(typeName, _types.List(typeof(DataAsset)))}");
        var authored = AuthoredType.Of(type);
        foreach (var (name, value) in entries)
        {
            if (name == "type")
                continue;
            var reader = new ValueReader(this, file.Name, name, source: value);
            if (value is not JObject fields)
                throw reader.Fail("", "must hold keys and values.");
            if (!name.All(static letter => char.IsLetterOrDigit(letter) || letter == '_'))
                throw reader.Fail("", "a name can only have letters, digits and '_'.");
            var asset = (DataAsset)authored.Create();
            AuthoredType.Name.Set(asset, name);
            asset.Reader = reader;
            if (!_assets.TryAdd((KindOf(type), name), asset))
                throw reader.Fail("", $"the name is taken by {_assets[(KindOf(type), name)].Place}.");
            _order.Add(asset);
            _fills.Add(() => reader.Fill(asset, authored, fields));
            _checks.Add(() =>
            {
                foreach (var (key, problem) in asset.FindMistakes())
                    throw reader.Fail(key, problem);
            });
        }
    }

    private void ListTemplates(ContentFile file, TemplateReader reader)
    {
        foreach (var element in ParseTemplates(file))
        {
            var name = (string?)element.Attribute("name");
            if (element.Name != "Template" || name == null)
                throw Fail(file, LineOf(element), $"<{element.Name}> should be a <Template> with a name.");
            if ((string?)element.Attribute("each") is { } type)
            {
                if (_types.Find(type, typeof(DataAsset), problem => Fail(file, LineOf(element), problem)) == null)
                    throw Fail(file, LineOf(element), $"'{name}', key 'each': there is no data called {type}{Spelling.Guess(type, _types.List(typeof(DataAsset)))}");
                if (!_patterns.Contains((file, type)))
                    _patterns.Add((file, type));
            }
            else if (_templates.TryAdd(name, new Template(name)))
            {
                reader.Add(name, file.Name, element);
            }
            else
            {
                throw Fail(file, LineOf(element), $"'{name}': the name is taken by {reader.FindPlace(name)}.");
            }
        }
    }

    /// <summary>Makes a file's templates for each data of a type; one that is written out as well only says what differs.</summary>
    private void FollowPatterns(ContentFile file, string typeName, TemplateReader reader)
    {
        foreach (var asset in _order.Where(asset => asset.GetType().Name == typeName).ToArray())
        {
            var own = file with { Text = file.Text.Replace("{name}", asset.Name).Replace("{Name}", asset.CapitalName) };
            foreach (var element in ParseTemplates(own).Where(element => (string?)element.Attribute("each") == typeName))
            {
                var name = (string)element.Attribute("name")!;
                _templates.TryAdd(name, new Template(name));
                reader.AddPattern(name, file.Name, element, asset);
            }
        }
    }

    private static IEnumerable<XElement> ParseTemplates(ContentFile file)
    {
        try
        {
            var root = XElement.Parse(file.Text, LoadOptions.SetLineInfo);
            return root.Name == "Templates" ? root.Elements() : [root];
        }
        catch (XmlException error)
        {
            var problem = error.Message.Split(" Line ")[0];
            // A value whose end is missing goes on to the next element.
            if (problem.Contains("invalid attribute character"))
                throw Fail(file, FindQuoteBefore(error, file.Text), "a quotation mark is missing.", error);
            throw Fail(file, Math.Max(error.LineNumber, 1), problem.Contains("EntityName") || problem.Contains("';'") ? "'&' must be written '&amp;'." : problem, error);
        }
    }

    private static int FindQuoteBefore(XmlException error, string text)
    {
        var lines = text.Split('\n');
        var line = error.LineNumber;
        if (!lines[line - 1].AsSpan(0, error.LinePosition - 1).Contains('"'))
            line = Array.FindLastIndex(lines, line - 2, static before => before.Contains('"')) + 1;
        return line;
    }

    private static int LineOf(XElement element) => ((IXmlLineInfo)element).LineNumber;
}
