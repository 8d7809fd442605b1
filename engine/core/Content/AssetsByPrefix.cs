using System.Collections;
using System.Collections.Concurrent;

namespace Engine.Content;

/// <summary>
/// Data of one kind whose names go on from the same beginning, like the pictures of a house from either side. Files name
/// the beginning; which of its members are needed is only known while the program runs.
/// </summary>
public sealed class AssetsByPrefix<T> : IEnumerable<T> where T : DataAsset
{
    private readonly INameResolver _resolver;
    private readonly ConcurrentDictionary<string, T?> _members = new();

    internal AssetsByPrefix(string name, INameResolver resolver) => (Name, _resolver) = (name, resolver);

    /// <summary>What all names begin with.</summary>
    public string Name { get; }

    /// <summary>The member whose name goes on like this after an underscore; fails when there is none.</summary>
    public T this[string rest] => Find(rest) ?? throw new KeyNotFoundException($"There is no {typeof(T).Name} '{Name}_{rest}'.");

    /// <summary>The member whose name goes on like this after an underscore, or null.</summary>
    public T? Find(string rest) => _members.GetOrAdd(rest, static (rest, family) => (T?)family._resolver.Find($"{family.Name}_{rest}", typeof(T)), this);

    public IEnumerator<T> GetEnumerator() => _resolver.FindByPrefix(Name, typeof(T)).Cast<T>().GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
