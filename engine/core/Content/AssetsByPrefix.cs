using System.Collections;
using System.Collections.Concurrent;

namespace Engine.Content;

/// <summary>
/// Assets of one type whose names start alike, such as the sprites of a house for both sides. Content files give the common
/// prefix. Which of the assets are needed is only known while the program runs.
/// </summary>
public sealed class AssetsByPrefix<T> : IEnumerable<T> where T : DataAsset
{
    private readonly INameResolver _resolver;
    private readonly ConcurrentDictionary<string, T?> _members = new();

    internal AssetsByPrefix(string name, INameResolver resolver) => (Name, _resolver) = (name, resolver);

    /// <summary>The common prefix, without the underscore after it.</summary>
    public string Name { get; }

    /// <summary>Returns the asset with the given name after the prefix and an underscore. Throws if there is none.</summary>
    public T this[string rest] => Find(rest) ?? throw new KeyNotFoundException($"There is no {typeof(T).Name} '{Name}_{rest}'.");

    /// <summary>Returns the asset with the given name after the prefix and an underscore, or null.</summary>
    public T? Find(string rest) => _members.GetOrAdd(rest, static (rest, family) => (T?)family._resolver.Find($"{family.Name}_{rest}", typeof(T)), this);

    public IEnumerator<T> GetEnumerator() => _resolver.FindByPrefix(Name, typeof(T)).Cast<T>().GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
