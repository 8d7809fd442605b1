using System.Xml.Linq;
using Engine.Interface;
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

    public void Add(string name, string file, XElement element) => _sources.Add(name, new Source(file, element));

    public void Build(Template template)
    {
        var source = _sources[template.Name];
        var root = Expand(template.Name, source);
        if ((string?)source.Element.Attribute("abstract") == "true")
            return;
        template.Fill(new TemplateCompiler(names, source.File, root).Compile());
    }

    private TemplateNode Expand(string name, Source source)
    {
        if (source.Root != null)
            return source.Root;
        var root = new TemplateNode(name);
        if (source.Open)
            throw Fail(source.File, root, "", "extends itself.");
        source.Open = true;
        Read(source.Element, root, source.File, null);
        source.Open = false;
        return source.Root = root;
    }

    private void Read(XElement element, TemplateNode node, string file, ComponentNode? main)
    {
        if ((string?)element.Attribute("extends") is { } parent)
            Extend(node, parent, file);
        foreach (var child in element.Elements())
            ReadChild(child, node, file);
        foreach (var attribute in element.Attributes())
        {
            var key = attribute.Name.LocalName;
            if (key is "name" or "extends" or "abstract")
                continue;
            if (ObjectType.Find(key) != null)
                Put(node.Settings, key, attribute.Value, file);
            else
                Put(FieldsWith(key, node, main) ?? throw Fail(file, node, key, "no component of the object has such a key."), key, attribute.Value, file);
        }
        var text = TextOf(element);
        if (text.Length > 0)
            Put(node.Tree().Select(n => FieldsWith(Content, n, main)).FirstOrDefault(f => f != null) ?? throw Fail(file, node, "", $"nothing in it shows the text '{text}'."), Content, text, file);
    }

    private void ReadChild(XElement element, TemplateNode node, string file)
    {
        var tag = element.Name.LocalName;
        var name = (string?)element.Attribute("name");
        var type = tag == "Object" ? null : types.Find(tag, typeof(Component), problem => Fail(file, node, "", problem));
        if (type != null && name == null)
        {
            var component = AddComponent(node, type, element.ElementsBeforeSelf(element.Name).Count(e => e.Attribute("name") == null));
            foreach (var (key, value) in ToFields(element))
                Put(component.Fields, key, value!, file);
            return;
        }
        if (tag == "Object" && name == null)
            throw Fail(file, node, "", "an <Object> in it has no name.");
        if (type == null && tag != "Object" && !_sources.ContainsKey(tag))
            throw Fail(file, node, "", $"there is no component or template called {tag}.");
        name ??= tag;
        var child = node.Children.Find(c => c.Name == name);
        if (child == null)
        {
            child = node.Add(name);
            if (type == null && tag != "Object")
                Extend(child, tag, file);
        }
        Read(element, child, file, type == null ? null : AddComponent(child, type, 0));
    }

    private void Extend(TemplateNode node, string parent, string file)
    {
        if (!_sources.TryGetValue(parent, out var source))
            throw Fail(file, node, "extends", $"there is no template '{parent}'.");
        if (node.Components.Count + node.Children.Count > 0)
            throw Fail(file, node, "extends", "the object exists already.");
        node.Copy(Expand(parent, source));
    }

    /// <summary>The component of a type that the object has already, or a new one.</summary>
    /// <param name="former">How many of that type the same element named before.</param>
    private static ComponentNode AddComponent(TemplateNode node, Type type, int former)
    {
        if (type.IsAssignableTo(typeof(Element)) && !node.Components.Exists(c => c.Is(typeof(Rectangle))))
            AddComponent(node, typeof(Rectangle), 0);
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
        return node.Components.OrderBy(c => c == main ? 0 : c.Is(typeof(Rectangle)) ? 2 : 1).FirstOrDefault(c => c.Type.Find(key) != null)?.Fields;
    }

    /// <summary>Sets a value, which remembers its file for the message of a mistake in it.</summary>
    private static void Put(JObject fields, string key, JToken value, string file)
    {
        fields.Property(key, StringComparison.OrdinalIgnoreCase)?.Remove();
        fields.Add(key, value);
        fields[key]!.AddAnnotation(file);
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

    private static ContentException Fail(string file, TemplateNode node, string key, string problem) =>
        new($"{file}: '{node.Path}'{(key.Length > 0 ? $", key '{key}'" : "")}: {problem}");

    private sealed class Source(string file, XElement element)
    {
        public string File { get; } = file;

        public XElement Element { get; } = element;

        public TemplateNode? Root { get; set; }

        public bool Open { get; set; }
    }
}
