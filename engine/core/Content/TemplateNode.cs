using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>An object of a template that is still being read.</summary>
internal sealed class TemplateNode(string name)
{
    public string Name { get; } = name;

    public TemplateNode? Parent { get; private init; }

    /// <summary>The file and line that last mentioned the object. An object that was only copied has the location of its parent.</summary>
    public string Location { get => field ?? Parent?.Location ?? ""; set; }

    /// <summary>The values for <see cref="ObjectSettings"/>.</summary>
    public JObject Settings { get; private init; } = [];

    public List<ComponentNode> Components { get; } = [];

    public List<TemplateNode> Children { get; } = [];

    public string Path => Parent == null ? Name : $"{Parent.Path}/{Name}";

    public TemplateNode Add(string name)
    {
        var child = new TemplateNode(name) { Parent = this };
        Children.Add(child);
        return child;
    }

    /// <summary>Copies the settings, components and children of another node.</summary>
    public void CopyFrom(TemplateNode source)
    {
        Settings.Merge(source.Settings);
        foreach (var component in source.Components)
            Components.Add(new ComponentNode(component.Type, (JObject)component.Fields.DeepClone()));
        foreach (var child in source.Children)
            Add(child.Name).CopyFrom(child);
    }

    /// <summary>Returns this node and its ancestors, nearest first.</summary>
    public IEnumerable<TemplateNode> SelfAndAncestors()
    {
        for (var node = this; node != null; node = node.Parent)
            yield return node;
    }

    /// <summary>Returns this node and its descendants, parents first.</summary>
    public IEnumerable<TemplateNode> SelfAndDescendants() => Children.SelectMany(c => c.SelfAndDescendants()).Prepend(this);
}

/// <summary>A component of a template that is still being read.</summary>
internal sealed record ComponentNode(AuthoredType Type, JObject Fields)
{
    public bool Is(Type wanted) => Type.Type.IsAssignableTo(wanted);
}
