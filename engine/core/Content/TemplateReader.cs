using System.Xml;
using System.Xml.Linq;
using Engine.Loop;
using Engine.Scenes;
using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>Turns the elements of template files into templates, each on top of the one that it extends.</summary>
internal sealed class TemplateReader(INames names, ContentTypes types)
{
    /// <summary>The key for the text between an element's tags.</summary>
    private const string Content = "content";

    private static readonly AuthoredType ObjectType = AuthoredType.Of(typeof(ObjectSettings));

    private readonly Dictionary<string, Source> _sources = [];

    // Names of templates that follow from data: how they go on behind its name, and the data itself.
    private readonly List<(string Name, string Ending, DataAsset Owner)> _followers = [];

    public void Add(string name, string file, XElement element) => _sources.Add(name, new Source(file, element));

    /// <summary>Adds a template that others of its kind have as well; one with the same name and nothing else to extend goes on from it.</summary>
    public void AddPattern(string name, string file, XElement element, DataAsset owner)
    {
        if (name.Length > owner.CapitalName.Length && name.StartsWith(owner.CapitalName, StringComparison.Ordinal))
            _followers.Add((name, name[owner.CapitalName.Length..], owner));
        if (!_sources.TryGetValue(name, out var own))
            Add(name, file, element);
        else if (own.Element.Attribute("extends") == null)
            own.Ground = new Source(file, element);
    }

    public string FindPlace(string name) => At(_sources[name].File, _sources[name].Element);

    public void Build(Template template)
    {
        var source = _sources[template.Name];
        template.Place = At(source.File, source.Element);
        var root = Expand(template.Name, source);
        if ((string?)source.Element.Attribute("abstract") == "true")
            return;
        template.Fill(new TemplateCompiler(names, root).Compile());
    }

    private TemplateNode Expand(string name, Source source)
    {
        if (source.Root != null)
            return source.Root;
        var root = new TemplateNode(name);
        if (source.Open)
            throw Fail(At(source.File, source.Element), root, "", "extends itself.");
        source.Open = true;
        if (source.Ground != null)
            root.Copy(Expand(name, source.Ground));
        Read(source.Element, root, source.File, null);
        source.Open = false;
        return source.Root = root;
    }

    private void Read(XElement element, TemplateNode node, string file, ComponentNode? main)
    {
        var place = node.Place = At(file, element);
        if ((string?)element.Attribute("extends") is { } parent)
            Extend(node, parent, place);
        foreach (var child in element.Elements())
            ReadChild(child, node, file);
        foreach (var attribute in element.Attributes())
        {
            var key = attribute.Name.LocalName;
            if (key is "name" or "extends" or "abstract" or "each")
                continue;
            if (ObjectType.Find(key) != null)
                Put(node.Settings, key, attribute.Value, place);
            else
                Put(FieldsWith(key, node, main) ?? throw FailUnknown(place, node, key), key, attribute.Value, place);
        }
        var text = TextOf(element);
        if (text.Length > 0)
            Put(node.Tree().Select(n => FieldsWith(Content, n, main)).FirstOrDefault(f => f != null) ?? throw Fail(place, node, "", $"nothing in it shows the text '{text}'."), Content, text, place);
    }

    private void ReadChild(XElement element, TemplateNode node, string file)
    {
        var place = At(file, element);
        var tag = element.Name.LocalName;
        var name = (string?)element.Attribute("name");
        var type = tag == "Object" ? null : types.Find(tag, typeof(Component), problem => Fail(place, node, "", problem));
        if (type != null && name == null)
        {
            var component = AddComponent(node, type, element.ElementsBeforeSelf(element.Name).Count(e => e.Attribute("name") == null));
            foreach (var (key, value) in ToFields(element))
                Put(component.Fields, key, value!, place);
            return;
        }
        if (tag == "Object" && name == null)
            throw Fail(place, node, "", "an <Object> in it has no name.");
        if (type == null && tag != "Object" && !_sources.ContainsKey(tag))
            throw Fail(place, node, "", $"there is no component or template called {tag}{Spelling.Guess(tag, types.List(typeof(Component)).Concat(_sources.Keys))}");
        name ??= tag;
        var child = node.Children.Find(c => c.Name == name);
        if (child == null)
        {
            child = node.Add(name);
            if (type == null && tag != "Object")
                Extend(child, tag, place);
        }
        Read(element, child, file, type == null ? null : AddComponent(child, type, 0));
    }

    private void Extend(TemplateNode node, string parent, string place)
    {
        if (!_sources.TryGetValue(parent, out var source))
            throw Fail(place, node, "extends", $"there is no template '{parent}'{Spelling.Guess(parent, _sources.Keys)}");
        if (node.Components.Count + node.Children.Count > 0)
            throw Fail(place, node, "extends", "the object exists already.");
        node.Copy(Expand(parent, source));
    }

    /// <summary>The component of a type that the object has already, or a new one.</summary>
    /// <param name="former">How many of that type the same element named before.</param>
    private static ComponentNode AddComponent(TemplateNode node, Type type, int former)
    {
        if (Hooks.Of(type).Placement is { } placement && !node.Components.Exists(static c => c.Is(typeof(Placement))))
            AddComponent(node, placement, 0);
        if (node.Components.Where(c => c.Type.Type == type).ElementAtOrDefault(former) is { } known)
            return known;
        var added = new ComponentNode(AuthoredType.Of(type), []);
        node.Components.Add(added);
        return added;
    }

    /// <summary>The values of the component that a key of an object's element speaks of.</summary>
    private static JObject? FieldsWith(string key, TemplateNode node, ComponentNode? main)
    {
        // What an object shows counts for more than the area that it shows it in.
        return node.Components.Where(c => c.Type.Find(key) != null).MinBy(c => c == main ? 0 : c.Is(typeof(Placement)) ? 2 : 1)?.Fields;
    }

    /// <summary>Sets a value, which remembers its place for the message of a mistake in it.</summary>
    private static void Put(JObject fields, string key, JToken value, string place)
    {
        fields.Property(key, StringComparison.OrdinalIgnoreCase)?.Remove();
        fields.Add(key, value);
        fields[key]!.AddAnnotation(place);
    }

    /// <summary>What stands between the tags of an element itself.</summary>
    private static string TextOf(XElement element) => string.Concat(element.Nodes().OfType<XText>().Select(t => t.Value)).Trim();

    /// <summary>Attributes and child elements as keys and values; an element that is there several times is a list.</summary>
    private static JObject ToFields(XElement element)
    {
        var fields = new JObject();
        foreach (var attribute in element.Attributes())
            fields[attribute.Name.LocalName] = attribute.Value;
        if (TextOf(element) is { Length: > 0 } text)
            fields[Content] = text;
        foreach (var group in element.Elements().GroupBy(e => e.Name.LocalName))
        {
            var values = group.Select(e => e.HasAttributes || e.HasElements ? ToFields(e) : (JToken)e.Value.Trim()).ToArray();
            fields[group.Key] = values.Length == 1 ? values[0] : new JArray(values);
        }
        return fields;
    }

    private static string At(string file, XElement element) => $"{file}:{((IXmlLineInfo)element).LineNumber}";

    private ContentException FailUnknown(string place, TemplateNode node, string key)
    {
        var known = node.Components.SelectMany(static component => component.Type.Members).Concat(ObjectType.Members).Select(static member => member.Written).ToArray();
        var root = node.Upwards().Last();
        return Spelling.FindNearest(key, known) == null && FindMisnomer(root.Name) is { } misnomer
            ? Fail(FindPlace(root.Name), root, "", misnomer)
            : Fail(place, node, key, $"no component of the object has such a key{Spelling.Guess(key, known)}");
    }

    /// <summary>Why a template that begins from nothing would not go on from one that follows from data, if its name looks as if it should.</summary>
    private string? FindMisnomer(string name)
    {
        if (_sources[name].Ground != null || _sources[name].Element.Attribute("extends") != null || _sources.Values.Any(source => source.Extends(name)))
            return null;
        var kin = _followers.Where(follower => name.EndsWith(follower.Ending, StringComparison.Ordinal)).ToArray();
        if (kin.Length == 0)
            return Spelling.FindNearest(name, _followers.Select(static follower => follower.Name)) is { } meant ? $"nothing has this name; did you mean '{meant}'?" : null;
        var owner = Spelling.FindNearest(name[..^kin[0].Ending.Length], kin.Select(static follower => follower.Owner.CapitalName));
        return $"there is no {kin[0].Owner.GetType().Name} that it belongs to{(owner == null ? "." : $"; did you mean '{owner}{kin[0].Ending}'?")}";
    }

    private static ContentException Fail(string place, TemplateNode node, string key, string problem) =>
        new($"{place}: '{node.Path}'{(key.Length > 0 ? $", key '{key}'" : "")}: {problem}");

    private sealed class Source(string file, XElement element)
    {
        public string File { get; } = file;

        public XElement Element { get; } = element;

        /// <summary>What all templates of its kind have.</summary>
        public Source? Ground { get; set; }

        public TemplateNode? Root { get; set; }

        public bool Open { get; set; }

        public bool Extends(string name) => (string?)Element.Attribute("extends") == name || Ground?.Extends(name) == true;
    }
}
