using Engine.Scenes;

namespace Engine.Content;

/// <summary>Turns a finished tree of nodes into what instances are made from, and checks every value on the way.</summary>
internal sealed class TemplateCompiler
{
    private readonly INames _names;
    private readonly TemplateNode[] _nodes;
    private readonly Dictionary<ComponentNode, int> _components = new(ReferenceEqualityComparer.Instance);

    public TemplateCompiler(INames names, TemplateNode root)
    {
        _names = names;
        _nodes = [.. root.Tree()];
        foreach (var component in _nodes.SelectMany(n => n.Components))
            _components.Add(component, _components.Count);
    }

    public TemplateObject[] Compile() => [.. _nodes.Select(Compile)];

    private TemplateObject Compile(TemplateNode node)
    {
        var reader = new ValueReader(_names, node.Place, node.Path, new PartNames(this, node));
        var settings = new ObjectSettings();
        reader.Fill(settings, AuthoredType.Of(typeof(ObjectSettings)), node.Settings);
        var components = node.Components.Select(component =>
        {
            var values = reader.ReadMembers(component.Type, component.Fields, component.Type.Type.Name + ".", []);
            return new TemplateComponent(
                component.Type,
                [.. values.Where(v => v.Value is not OwnValue)],
                [.. values.Where(v => v.Value is OwnValue).Select(v => (v.Member, (OwnValue)v.Value!))]);
        });
        return new TemplateObject(settings, node.Name, Array.IndexOf(_nodes, node.Parent), [.. components]);
    }

    /// <summary>Finds parts as seen from one object: first below it, then below its parent, and so on up to the root.</summary>
    private sealed class PartNames(TemplateCompiler compiler, TemplateNode place) : IPartNames
    {
        public OwnValue? Find(string text, Type type, Func<string, Type, object?> read, Func<string, ContentException> fail)
        {
            if (type.IsAssignableTo(typeof(Delegate)))
                return Operation.Read(text, type, name => FindTargets(name, fail), read, fail);
            if (type != typeof(SceneObject) && !IsComponent(type))
                return null;
            var name = text.TrimStart('#');
            // What the object itself does not have may lie in it: a button's text, say.
            return FindObjects(name).SelectMany(Parts).Concat(FindObjects(name).SelectMany(n => n.Tree()).SelectMany(Parts)).FirstOrDefault(p => p.Type.IsAssignableTo(type)).Part
                ?? throw fail($"there is no object '{name}' with a {type.Name} in the template{Spelling.Guess(name, compiler._nodes.Where(node => Parts(node).Any(part => part.Type.IsAssignableTo(type))).Select(static node => node.Name))}");
        }

        private static bool IsComponent(Type type) => type.IsAssignableTo(typeof(Component)) || type is { IsInterface: true, IsGenericType: false };

        /// <summary>What an event can call: a named object and its components, else the components here and above.</summary>
        private IEnumerable<(Type Type, OwnValue Part)> FindTargets(string? name, Func<string, ContentException> fail)
        {
            if (name == null)
                return place.Upwards().SelectMany(Components);
            return FindObjects(name).Any()
                ? FindObjects(name).SelectMany(Parts)
                : throw fail($"there is no object '{name}' in the template{Spelling.Guess(name, compiler._nodes.Select(static node => node.Name))}");
        }

        private IEnumerable<TemplateNode> FindObjects(string name) => place.Upwards().SelectMany(p => p.Tree()).Where(n => n.Name == name);

        private IEnumerable<(Type Type, OwnValue Part)> Parts(TemplateNode node) =>
            Components(node).Append((typeof(SceneObject), new ObjectReference(Array.IndexOf(compiler._nodes, node))));

        private IEnumerable<(Type Type, OwnValue Part)> Components(TemplateNode node) =>
            node.Components.Select(c => (c.Type.Type, (OwnValue)new ComponentReference(compiler._components[c])));
    }

    private sealed class ObjectReference(int index) : OwnValue
    {
        public override object Make(in Parts parts) => parts.Objects[index];
    }

    private sealed class ComponentReference(int index) : OwnValue
    {
        public override object Make(in Parts parts) => parts.Components[index];
    }
}
