using System.Collections;
using System.Collections.Concurrent;

namespace Engine.Content;

/// <summary>
/// Assets of one type whose names have the same prefix, such as the sprites of a house for both teams. Content files specify the
/// prefix, and code chooses the asset while the program runs.
/// </summary>
public sealed class AssetsByPrefix<T> : IEnumerable<T> where T : DataAsset
{
    private readonly INameResolver _resolver;
    private readonly ConcurrentDictionary<string, T?> _members = new();

    internal AssetsByPrefix(string name, INameResolver resolver) => (Name, _resolver) = (name, resolver);

    /// <summary>The common prefix, without the underscore after it.</summary>
    public string Name { get; }

    /// <summary>Returns the asset whose name is the prefix, an underscore and the given name. Throws if there is none.</summary>
    public T this[string name] => Find(name) ?? throw new KeyNotFoundException($"There is no {typeof(T).Name} '{Name}_{name}'.");

    /// <summary>Returns the asset whose name is the prefix, an underscore and the given name, or null if there is none.</summary>
    public T? Find(string name) => _members.GetOrAdd(name, static (name, assets) => (T?)assets._resolver.Find($"{assets.Name}_{name}", typeof(T)), this);

    public IEnumerator<T> GetEnumerator() => _resolver.FindByPrefix(Name, typeof(T)).Cast<T>().GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
