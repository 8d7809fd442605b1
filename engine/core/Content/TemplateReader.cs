using System.Xml;
using System.Xml.Linq;
using Engine.Loop;
using Engine.Scenes;
using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>Builds templates from the elements in template files. A template that extends another one starts as a copy of it.</summary>
internal sealed class TemplateReader(INameResolver resolver, ContentTypes types)
{
    /// <summary>The key for the text between an element's tags.</summary>
    private const string Content = "content";

    private static readonly AuthoredType ObjectType = AuthoredType.Of(typeof(ObjectSettings));

    private readonly Dictionary<string, Source> _sources = [];

    // Templates generated from a pattern, one for each asset of a type. Each name consists of the asset's name and a suffix.
    private readonly List<(string Name, string Suffix, DataAsset Owner)> _patternNames = [];

    public void Add(string name, string file, XElement element) => _sources.Add(name, new Source(file, element));

    /// <summary>
    /// Adds a template that was created for the given asset. To change this template, authors define one with the same name that only
    /// lists the differences. If their template extends another one, it replaces this template completely.
    /// </summary>
    public void AddPattern(string name, string file, XElement element, DataAsset owner)
    {
        if (name.Length > owner.PascalCaseName.Length && name.StartsWith(owner.PascalCaseName, StringComparison.Ordinal))
            _patternNames.Add((name, name[owner.PascalCaseName.Length..], owner));
        if (!_sources.TryGetValue(name, out var own))
            Add(name, file, element);
        else if (own.Element.Attribute("extends") == null)
            own.Pattern = new Source(file, element);
    }

    public string GetLocation(string name) => FormatLocation(_sources[name].File, _sources[name].Element);

    public void Build(Template template)
    {
        var source = _sources[template.Name];
        template.Location = FormatLocation(source.File, source.Element);
        var root = Expand(template.Name, source);
        if ((string?)source.Element.Attribute("abstract") == "true")
            return;
        template.SetObjects(new TemplateCompiler(resolver, root).Compile());
    }

    private TemplateNode Expand(string name, Source source)
    {
        if (source.Root != null)
            return source.Root;
        var root = new TemplateNode(name);
        if (source.IsExpanding)
            throw CreateError(FormatLocation(source.File, source.Element), root, "", "extends itself.");
        source.IsExpanding = true;
        if (source.Pattern != null)
            root.CopyFrom(Expand(name, source.Pattern));
        Read(source.Element, root, source.File, null);
        source.IsExpanding = false;
        return source.Root = root;
    }

    private void Read(XElement element, TemplateNode node, string file, ComponentNode? main)
    {
        var location = node.Location = FormatLocation(file, element);
        if ((string?)element.Attribute("extends") is { } parent)
            Extend(node, parent, location);
        foreach (var child in element.Elements())
            ReadChild(child, node, file);
        foreach (var attribute in element.Attributes())
        {
            var key = attribute.Name.LocalName;
            if (key is "name" or "extends" or "abstract" or "each")
                continue;
            if (ObjectType.Find(key) != null)
                SetField(node.Settings, key, attribute.Value, location);
            else
                SetField(FindFieldsWith(key, node, main) ?? throw CreateUnknownKeyError(location, node, key), key, attribute.Value, location);
        }
        var text = GetText(element);
        if (text.Length > 0)
        {
            var fields = node.SelfAndDescendants().Select(n => FindFieldsWith(Content, n, main)).FirstOrDefault(f => f != null)
                ?? throw CreateError(location, node, "", $"no part of it can show the text '{text}'.");
            SetField(fields, Content, text, location);
        }
    }

    private void ReadChild(XElement element, TemplateNode node, string file)
    {
        var location = FormatLocation(file, element);
        var tag = element.Name.LocalName;
        var name = (string?)element.Attribute("name");
        var type = tag == "Object" ? null : types.Find(tag, typeof(Component), problem => CreateError(location, node, "", problem));
        if (type != null && name == null)
        {
            var component = AddComponent(node, type, element.ElementsBeforeSelf(element.Name).Count(e => e.Attribute("name") == null));
            foreach (var (key, value) in ToFields(element))
                SetField(component.Fields, key, value!, location);
            return;
        }
        if (tag == "Object" && name == null)
            throw CreateError(location, node, "", "an <Object> in it has no name.");
        if (type == null && tag != "Object" && !_sources.ContainsKey(tag))
        {
            var known = types.List(typeof(Component)).Concat(_sources.Keys);
            throw CreateError(location, node, "", $"there is no component or template called {tag}{Spelling.Suggest(tag, known)}");
        }
        name ??= tag;
        var child = node.Children.Find(c => c.Name == name);
        if (child == null)
        {
            child = node.Add(name);
            if (type == null && tag != "Object")
                Extend(child, tag, location);
        }
        Read(element, child, file, type == null ? null : AddComponent(child, type, 0));
    }

    private void Extend(TemplateNode node, string parent, string location)
    {
        if (!_sources.TryGetValue(parent, out var source))
            throw CreateError(location, node, "extends", $"there is no template '{parent}'{Spelling.Suggest(parent, _sources.Keys)}");
        if (node.Components.Count + node.Children.Count > 0)
            throw CreateError(location, node, "extends", "the object already exists.");
        node.CopyFrom(Expand(parent, source));
    }

    /// <summary>Returns the object's existing component of a type, or adds one.</summary>
    /// <param name="index">The number of components of this type that come before it in the same element.</param>
    private static ComponentNode AddComponent(TemplateNode node, Type type, int index)
    {
        if (Hooks.Of(type).Placement is { } placement && !node.Components.Exists(static c => c.Is(typeof(Placement))))
            AddComponent(node, placement, 0);
        if (node.Components.Where(c => c.Type.Type == type).ElementAtOrDefault(index) is { } known)
            return known;
        var added = new ComponentNode(AuthoredType.Of(type), []);
        node.Components.Add(added);
        return added;
    }

    /// <summary>Returns the values of the component that an attribute belongs to, or null if no component has such a key.</summary>
    private static JObject? FindFieldsWith(string key, TemplateNode node, ComponentNode? main)
    {
        // The component that the element is named after takes precedence, and the placement comes last.
        return node.Components.Where(c => c.Type.Find(key) != null).MinBy(c => c == main ? 0 : c.Is(typeof(Placement)) ? 2 : 1)?.Fields;
    }

    /// <summary>Sets a value and attaches its location for error messages.</summary>
    private static void SetField(JObject fields, string key, JToken value, string location)
    {
        fields.Property(key, StringComparison.OrdinalIgnoreCase)?.Remove();
        fields.Add(key, value);
        fields[key]!.AddAnnotation(location);
    }

    /// <summary>Returns the text directly inside an element, without that of its child elements.</summary>
    private static string GetText(XElement element) => string.Concat(element.Nodes().OfType<XText>().Select(t => t.Value)).Trim();

    /// <summary>Converts attributes and child elements to keys and values. Child elements with the same name become a list.</summary>
    private static JObject ToFields(XElement element)
    {
        var fields = new JObject();
        foreach (var attribute in element.Attributes())
            fields[attribute.Name.LocalName] = attribute.Value;
        if (GetText(element) is { Length: > 0 } text)
            fields[Content] = text;
        foreach (var group in element.Elements().GroupBy(e => e.Name.LocalName))
        {
            var values = group.Select(e => e.HasAttributes || e.HasElements ? ToFields(e) : (JToken)e.Value.Trim()).ToArray();
            fields[group.Key] = values.Length == 1 ? values[0] : new JArray(values);
        }
        return fields;
    }

    private static string FormatLocation(string file, XElement element) => $"{file}:{((IXmlLineInfo)element).LineNumber}";

    private ContentException CreateUnknownKeyError(string location, TemplateNode node, string key)
    {
        var known = node.Components
            .SelectMany(static component => component.Type.Members)
            .Concat(ObjectType.Members)
            .Select(static member => member.FileKey)
            .ToArray();
        var root = node.SelfAndAncestors().Last();
        return Spelling.FindNearest(key, known) == null && ExplainTemplateName(root.Name) is { } explanation
            ? CreateError(GetLocation(root.Name), root, "", explanation)
            : CreateError(location, node, key, $"no component of the object has such a key{Spelling.Suggest(key, known)}");
    }

    /// <summary>
    /// Returns an error message if the name looks like the misspelt name of an asset's template. Otherwise, returns null.
    /// </summary>
    private string? ExplainTemplateName(string name)
    {
        if (_sources[name].Pattern != null || _sources[name].Element.Attribute("extends") != null || _sources.Values.Any(source => source.Extends(name)))
            return null;
        var candidates = _patternNames.Where(pattern => name.EndsWith(pattern.Suffix, StringComparison.Ordinal)).ToArray();
        if (candidates.Length == 0)
        {
            return Spelling.FindNearest(name, _patternNames.Select(static pattern => pattern.Name)) is { } meant
                ? $"nothing has this name; did you mean '{meant}'?"
                : null;
        }
        var owner = Spelling.FindNearest(name[..^candidates[0].Suffix.Length], candidates.Select(static pattern => pattern.Owner.PascalCaseName));
        var suggestion = owner == null ? "." : $"; did you mean '{owner}{candidates[0].Suffix}'?";
        return $"there is no {candidates[0].Owner.GetType().Name} that it belongs to{suggestion}";
    }

    private static ContentException CreateError(string location, TemplateNode node, string key, string problem) =>
        new($"{location}: '{node.Path}'{(key.Length > 0 ? $", key '{key}'" : "")}: {problem}");

    private sealed class Source(string file, XElement element)
    {
        public string File { get; } = file;

        public XElement Element { get; } = element;

        /// <summary>The asset's generated template that this one modifies, or null.</summary>
        public Source? Pattern { get; set; }

        public TemplateNode? Root { get; set; }

        public bool IsExpanding { get; set; }

        public bool Extends(string name) => (string?)Element.Attribute("extends") == name || Pattern?.Extends(name) == true;
    }
}
