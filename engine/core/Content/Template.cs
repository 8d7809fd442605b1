using System.Numerics;
using System.Security.Cryptography;
using System.Text;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>A prefab: a tree of objects with authored values. Hosts can create any number of instances.</summary>
public sealed class Template
{
    private TemplateObject[] _objects = [];
    private int _componentCount;

    internal Template(string name)
    {
        Name = name;
        NetworkId = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(name)));
    }

    public string Name { get; }

    /// <summary>Whether the template can only be extended, not instantiated.</summary>
    public bool IsAbstract => _objects.Length == 0;

    /// <summary>The file and line where the template begins.</summary>
    public string Location { get; internal set; } = "";

    /// <summary>A 32-digit hash of the name, which identifies the template to programs on other computers.</summary>
    public string NetworkId { get; }

    /// <summary>The data assets that the template's components refer to directly.</summary>
    public IEnumerable<DataAsset> Assets => _objects.SelectMany(o => o.Components).SelectMany(c => c.Constants).SelectMany(c => c.Value switch
    {
        DataAsset asset => [asset],
        IEnumerable<DataAsset> several => several,
        _ => [],
    });

    /// <summary>The objects of each instance. Parents come before their children.</summary>
    internal IReadOnlyList<TemplateObject> Objects => _objects;

    internal IEnumerable<Type> ComponentTypes => _objects.SelectMany(static o => o.Components).Select(static c => c.Type.Type);

    /// <summary>Whether the root object has a component of the given class or interface.</summary>
    public bool Has<T>() => _objects.Length > 0 && _objects[0].Components.Any(c => c.Type.Type.IsAssignableTo(typeof(T)));

    public override string ToString() => Name;

    /// <summary>Creates the exception for an error that can only be found in combination with other content.</summary>
    public ContentException CreateError(string problem) => new($"{Location}: '{Name}': {problem}");

    internal IEnumerable<TemplateObject> GetDescendants(TemplateObject owner)
    {
        var inside = new HashSet<int> { Array.IndexOf(_objects, owner) };
        foreach (var (i, child) in _objects.Index())
        {
            if (inside.Contains(child.Parent) && inside.Add(i))
                yield return child;
        }
    }

    internal void SetObjects(TemplateObject[] objects)
    {
        _objects = objects;
        _componentCount = objects.Sum(o => o.Components.Length);
    }

    /// <summary>Creates the objects. The caller must run their creation hooks afterwards.</summary>
    internal SceneObject Create(Scene scene, SceneObject? parent)
    {
        if (IsAbstract)
            throw new InvalidOperationException($"Template '{Name}' is abstract and can only be extended.");
        var parts = new InstanceParts(new SceneObject[_objects.Length], new Component[_componentCount]);
        var count = 0;
        for (var i = 0; i < _objects.Length; i++)
        {
            var template = _objects[i];
            var created = parts.Objects[i] = template.Create(scene, i == 0 ? parent : parts.Objects[template.Parent]);
            foreach (var component in template.Components)
                parts.Components[count++] = component.Create(created);
        }
        count = 0;
        foreach (var template in _objects)
        {
            foreach (var component in template.Components)
                component.SetInstanceValues(parts.Components[count++], parts);
        }
        return parts.Objects[0];
    }
}

/// <param name="Parent">The parent's index in the template, or -1 for the root.</param>
internal sealed record TemplateObject(ObjectSettings Settings, string Name, int Parent, TemplateComponent[] Components)
{
    public SceneObject Create(Scene scene, SceneObject? parent)
    {
        var created = new SceneObject(scene, Name, parent, Settings.Active) { Layer = Settings.Layer, Tag = Settings.Tag };
        if (Settings.Position != default)
            created.LocalPosition = Settings.Position;
        if (Settings.Rotation != default)
        {
            var rotation = Settings.Rotation;
            created.LocalRotation = Quaternion.CreateFromYawPitchRoll(
                float.DegreesToRadians(rotation.Y), float.DegreesToRadians(rotation.X), float.DegreesToRadians(rotation.Z));
        }
        if (Settings.Scale != Vector3.One)
            created.LocalScale = Settings.Scale;
        return created;
    }
}

/// <param name="Constants">Values that all instances share.</param>
/// <param name="InstanceValues">Values that refer to parts of the instance. They are set once all of its parts exist.</param>
internal sealed record TemplateComponent(
    AuthoredType Type, (AuthoredMember Member, object? Value)[] Constants, (AuthoredMember Member, InstanceValue Value)[] InstanceValues)
{
    public Component Create(SceneObject owner)
    {
        var created = owner.Add((Component)Type.Create());
        foreach (var (member, value) in Constants)
            member.Set(created, value);
        return created;
    }

    public void SetInstanceValues(Component created, in InstanceParts parts)
    {
        foreach (var (member, value) in InstanceValues)
            member.Set(created, value.Create(parts));
    }
}

/// <summary>The values that template files can set on an object itself, not on one of its components.</summary>
internal sealed class ObjectSettings
{
    public bool Active { get; set; } = true;

    public string Layer { get; set; } = "";

    public string? Tag { get; set; }

    public Vector3 Position { get; set; }

    /// <summary>The rotation around each axis in degrees.</summary>
    public Vector3 Rotation { get; set; }

    public Vector3 Scale { get; set; } = Vector3.One;
}

/// <summary>Lets hosts create instances of templates.</summary>
public static class TemplateExtensions
{
    /// <summary>
    /// Creates an instance of a template. The creation hooks of its active objects have run when this returns, unless the parent is
    /// still being built.
    /// </summary>
    public static SceneObject Instantiate(this EngineHost host, Template template, Scene? scene = null, SceneObject? parent = null)
    {
        using var _ = host.Enter();
        var created = template.Create(parent?.Scene ?? scene ?? host.MainScene, parent);
        created.Complete();
        return created;
    }
}
