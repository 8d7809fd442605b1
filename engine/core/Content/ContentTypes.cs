using System.Collections.Concurrent;
using System.Reflection;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>Finds data and component classes by the names that files use.</summary>
internal sealed class ContentTypes
{
    private static readonly ConcurrentDictionary<Assembly, Type[]> Cache = new();

    private readonly Dictionary<string, Type> _types = [];
    private readonly HashSet<string> _ambiguous = [];

    public ContentTypes(IEnumerable<Assembly> assemblies)
    {
        foreach (var type in assemblies.Prepend(typeof(ContentTypes).Assembly).Distinct().SelectMany(a => Cache.GetOrAdd(a, Find)))
        {
            if (!_types.TryAdd(type.Name, type))
                _ambiguous.Add(type.Name);
            _types[type.FullName!] = type;
        }
    }

    /// <summary>Returns the class with the given name, or null if there is none of the given base type. Throws if several classes have this name.</summary>
    public Type? Find(string name, Type kind, Func<string, ContentException> createError)
    {
        if (_ambiguous.Contains(name))
            throw createError($"there is more than one {name}; write its namespace as well.");
        return _types.TryGetValue(name, out var type) && type.IsAssignableTo(kind) ? type : null;
    }

    /// <summary>Returns the names, without namespaces, of all classes that derive from the given type.</summary>
    public IEnumerable<string> List(Type kind) => _types.Values.Where(type => type.IsAssignableTo(kind)).Select(static type => type.Name);

    private static Type[] Find(Assembly assembly) =>
    [
        .. assembly.GetTypes()
            .Where(t => !t.IsAbstract && !t.ContainsGenericParameters)
            .Where(t => t.IsAssignableTo(typeof(Component)) || t.IsAssignableTo(typeof(DataAsset))),
    ];
}
