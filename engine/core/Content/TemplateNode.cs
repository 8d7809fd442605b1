using Newtonsoft.Json.Linq;

namespace Engine.Content;

/// <summary>An object of a template while files still add to it and change it.</summary>
internal sealed class TemplateNode(string name)
{
    public string Name { get; } = name;

    public TemplateNode? Parent { get; private init; }

    /// <summary>The file and line that spoke of the object last; that of its parent when it was taken over whole.</summary>
    public string Location { get => field ?? Parent?.Location ?? ""; set; }

    /// <summary>What is said about the object itself.</summary>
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

    /// <summary>Takes over everything that another object is made of.</summary>
    public void CopyFrom(TemplateNode source)
    {
        Settings.Merge(source.Settings);
        foreach (var component in source.Components)
            Components.Add(new ComponentNode(component.Type, (JObject)component.Fields.DeepClone()));
        foreach (var child in source.Children)
            Add(child.Name).CopyFrom(child);
    }

    /// <summary>The object and all above it.</summary>
    public IEnumerable<TemplateNode> SelfAndAncestors()
    {
        for (var node = this; node != null; node = node.Parent)
            yield return node;
    }

    /// <summary>The object and all below it, parents first.</summary>
    public IEnumerable<TemplateNode> SelfAndDescendants() => Children.SelectMany(c => c.SelfAndDescendants()).Prepend(this);
}

/// <summary>A component of a template while files still change its values.</summary>
internal sealed record ComponentNode(AuthoredType Type, JObject Fields)
{
    public bool Is(Type wanted) => Type.Type.IsAssignableTo(wanted);
}
