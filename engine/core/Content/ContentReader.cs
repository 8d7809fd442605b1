using System.Reflection;
using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>Builds a library: first everything that has a name, then what it refers to.</summary>
internal sealed class ContentReader(IEnumerable<Assembly> assemblies) : INames
{
    private readonly ContentTypes _types = new(assemblies);
    private readonly Dictionary<(Type Kind, string Name), DataAsset> _assets = [];
    private readonly List<DataAsset> _order = [];
    private readonly List<Action> _fills = [];
    private readonly List<Action> _checks = [];
    private readonly Dictionary<string, Template> _templates = [];

    /// <param name="files">Data and templates.</param>
    /// <param name="made">Data that was made from other files already.</param>
    public ContentLibrary Read(IEnumerable<ContentFile> files, IEnumerable<DataAsset> made)
    {
        foreach (var asset in made)
        {
            if (!_assets.TryAdd((KindOf(asset.GetType()), asset.Name), asset))
                throw new ContentException($"There is more than one {asset.GetType().Name} '{asset.Name}'.");
            _order.Add(asset);
        }
        var templates = new TemplateReader(this, _types);
        foreach (var file in files)
        {
            if (file.Text.AsSpan().TrimStart().StartsWith("<"))
                ListTemplates(file, templates);
            else
                ListData(file);
        }
        foreach (var fill in _fills)
            fill();
        foreach (var template in _templates.Values)
            templates.Build(template);
        foreach (var check in _checks)
            check();
        return new ContentLibrary(_order, _templates, this);
    }

    public bool Knows(Type type) => type == typeof(Template) || type.IsAssignableTo(typeof(DataAsset));

    public object? Find(string name, Type type)
    {
        if (type == typeof(Template))
            return _templates.GetValueOrDefault(name);
        return _assets.TryGetValue((KindOf(type), name), out var found) && type.IsInstanceOfType(found) ? found : null;
    }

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

    private void ListData(ContentFile file)
    {
        JToken content;
        try
        {
            // A text that looks like a date is still a text.
            using var reader = new JsonTextReader(new StringReader(file.Text)) { DateParseHandling = DateParseHandling.None };
            content = JToken.Load(reader, new JsonLoadSettings { DuplicatePropertyNameHandling = DuplicatePropertyNameHandling.Error });
            // Whatever follows the last bracket is a mistake, which only shows when it is read.
            while (reader.Read())
            {
            }
        }
        catch (JsonException error)
        {
            throw new ContentException($"{file.Name}: {error.Message}", error);
        }
        // Data of several types may lie together, each type with its entries.
        foreach (var group in content is JArray several ? several.AsEnumerable() : [content])
            ListData(file, group as JObject ?? throw new ContentException($"{file.Name}: must hold keys and values."));
    }

    private void ListData(ContentFile file, JObject entries)
    {
        if (entries["type"] is not JValue { Value: string typeName })
            throw new ContentException($"{file.Name}: key 'type' is missing.");
        var type = _types.Find(typeName, typeof(DataAsset), problem => new ContentException($"{file.Name}: {problem}"))
            ?? throw new ContentException($"{file.Name}: key 'type': there is no data called {typeName}.");
        var authored = AuthoredType.Of(type);
        foreach (var (name, value) in entries)
        {
            if (name == "type")
                continue;
            var reader = new ValueReader(this, file.Name, name);
            if (value is not JObject fields)
                throw reader.Fail("", "must hold keys and values.");
            var asset = (DataAsset)authored.Create();
            AuthoredType.Name.Set(asset, name);
            asset.Source = file.Name;
            if (!_assets.TryAdd((KindOf(type), name), asset))
                throw reader.Fail("", "the name is taken already.");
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
        XElement root;
        try
        {
            root = XElement.Parse(file.Text);
        }
        catch (XmlException error)
        {
            throw new ContentException($"{file.Name}: {error.Message}", error);
        }
        foreach (var element in root.Name == "Templates" ? root.Elements() : [root])
        {
            var name = (string?)element.Attribute("name");
            if (element.Name != "Template" || name == null)
                throw new ContentException($"{file.Name}: <{element.Name}> should be a <Template> with a name.");
            var template = new Template(name);
            if (!_templates.TryAdd(name, template))
                throw new ContentException($"{file.Name}: '{name}': the name is taken already.");
            reader.Add(name, file.Name, element);
        }
    }
}
