using System.Collections.Concurrent;
using System.Reflection;
using Engine.Scenes;

namespace Engine.Content;

/// <summary>Finds the classes of data and components by the names that files use.</summary>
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

    /// <summary>The class with a name, or null.</summary>
    public Type? Find(string name, Type kind, Func<string, ContentException> createError)
    {
        if (_ambiguous.Contains(name))
            throw createError($"there is more than one {name}; write its namespace as well.");
        return _types.TryGetValue(name, out var type) && type.IsAssignableTo(kind) ? type : null;
    }

    /// <summary>The short names of all classes of a kind.</summary>
    public IEnumerable<string> List(Type kind) => _types.Values.Where(type => type.IsAssignableTo(kind)).Select(static type => type.Name);

    private static Type[] Find(Assembly assembly) =>
        [.. assembly.GetTypes().Where(t => !t.IsAbstract && !t.ContainsGenericParameters && (t.IsAssignableTo(typeof(Component)) || t.IsAssignableTo(typeof(DataAsset))))];
}
