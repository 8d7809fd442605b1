using Engine.Scenes;

namespace Engine.Content;

/// <summary>Converts the nodes of a template to <see cref="TemplateObject"/>s and validates their values.</summary>
internal sealed class TemplateCompiler
{
    private readonly INameResolver _resolver;
    private readonly TemplateNode[] _nodes;
    private readonly Dictionary<ComponentNode, int> _components = new(ReferenceEqualityComparer.Instance);

    public TemplateCompiler(INameResolver resolver, TemplateNode root)
    {
        _resolver = resolver;
        _nodes = [.. root.SelfAndDescendants()];
        foreach (var component in _nodes.SelectMany(n => n.Components))
            _components.Add(component, _components.Count);
    }

    public TemplateObject[] Compile() => [.. _nodes.Select(Compile)];

    private TemplateObject Compile(TemplateNode node)
    {
        var reader = new ValueReader(_resolver, node.Location, node.Path, new PartResolver(this, node));
        var settings = new ObjectSettings();
        reader.Fill(settings, AuthoredType.Of(typeof(ObjectSettings)), node.Settings);
        var components = node.Components.Select(component =>
        {
            var values = reader.ReadMembers(component.Type, component.Fields, component.Type.Type.Name + ".", []);
            return new TemplateComponent(
                component.Type,
                [.. values.Where(v => v.Value is not InstanceValue)],
                [.. values.Where(v => v.Value is InstanceValue).Select(v => (v.Member, (InstanceValue)v.Value!))]);
        });
        return new TemplateObject(settings, node.Name, Array.IndexOf(_nodes, node.Parent), [.. components]);
    }

    /// <summary>
    /// Finds parts by name: first in the object itself and its descendants, then in its parent and the parent's descendants, and so on
    /// up to the root.
    /// </summary>
    private sealed class PartResolver(TemplateCompiler compiler, TemplateNode node) : IPartResolver
    {
        public InstanceValue? Find(string text, Type type, Func<string, Type, object?> read, Func<string, ContentException> createError)
        {
            if (type.IsAssignableTo(typeof(Delegate)))
                return EventBinding.Read(text, type, name => FindTargets(name, createError), read, createError);
            if (type != typeof(SceneObject) && !IsComponent(type))
                return null;
            var name = text.TrimStart('#');
            // If the object with this name has no such component, one of its descendants may have one, such as the text of a button.
            return FindObjects(name).SelectMany(Parts)
                .Concat(FindObjects(name).SelectMany(n => n.SelfAndDescendants()).SelectMany(Parts))
                .FirstOrDefault(HasType).Part ?? throw createError($"there is no object '{name}' with a {type.Name} in the template{SuggestObject()}");

            bool HasType((Type Type, InstanceValue Part) part) => part.Type.IsAssignableTo(type);

            string SuggestObject() => Spelling.Suggest(name, compiler._nodes.Where(node => Parts(node).Any(HasType)).Select(static node => node.Name));
        }

        private static bool IsComponent(Type type) => type.IsAssignableTo(typeof(Component)) || type is { IsInterface: true, IsGenericType: false };

        /// <summary>
        /// Returns the possible targets of an event: the objects with the given name and their components. If there is no name,
        /// returns the components of this object and its ancestors.
        /// </summary>
        private IEnumerable<(Type Type, InstanceValue Part)> FindTargets(string? name, Func<string, ContentException> createError)
        {
            if (name == null)
                return node.SelfAndAncestors().SelectMany(Components);
            return FindObjects(name).Any()
                ? FindObjects(name).SelectMany(Parts)
                : throw createError($"there is no object '{name}' in the template{Spelling.Suggest(name, compiler._nodes.Select(static node => node.Name))}");
        }

        private IEnumerable<TemplateNode> FindObjects(string name) =>
            node.SelfAndAncestors().SelectMany(p => p.SelfAndDescendants()).Where(n => n.Name == name);

        private IEnumerable<(Type Type, InstanceValue Part)> Parts(TemplateNode node) =>
            Components(node).Append((typeof(SceneObject), new ObjectReference(Array.IndexOf(compiler._nodes, node))));

        private IEnumerable<(Type Type, InstanceValue Part)> Components(TemplateNode node) =>
            node.Components.Select(c => (c.Type.Type, (InstanceValue)new ComponentReference(compiler._components[c])));
    }

    private sealed class ObjectReference(int index) : InstanceValue
    {
        public override object Create(in InstanceParts parts) => parts.Objects[index];
    }

    private sealed class ComponentReference(int index) : InstanceValue
    {
        public override object Create(in InstanceParts parts) => parts.Components[index];
    }
}
