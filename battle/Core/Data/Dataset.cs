using System.Collections;
using Logging;

namespace Taloran.Shared.Game.Data;

/// <summary>A read-only list of values in their authored order, with an index by key.</summary>
/// <param name="values">The values, each with a different key.</param>
/// <param name="getKey">Returns the key of a value.</param>
/// <param name="fallback">The result for keys that do not exist.</param>
/// <param name="comparer">Compares the keys.</param>
public abstract class Dataset<TK, T>(IEnumerable<T> values, Func<T, TK> getKey, T? fallback = null, IEqualityComparer<TK>? comparer = null)
    : IReadOnlyCollection<T> where TK : notnull where T : class
{
    private readonly T[] _values = [.. values];
    private Dictionary<TK, T>? _map;

    public int Count => _values.Length;

    /// <summary>The values by key.</summary>
    public IReadOnlyDictionary<TK, T> Map => _map ??= CreateMap();

    public IEnumerator<T> GetEnumerator() => ((IEnumerable<T>)_values).GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    /// <summary>Returns the value with the given key. If there is none, logs a warning and returns the fallback, which is usually null.</summary>
    public T? Find(TK wanted)
    {
        if (Map.TryGetValue(wanted, out var found))
            return found;
        Logger.LogWarn("Dataset", $"Key not found: {wanted}.");
        return fallback;
    }

    /// <summary>Calls <see cref="Find(TK)"/> for each of the given keys when the result is enumerated.</summary>
    public IEnumerable<T?> Find(IEnumerable<TK> wanted) => wanted.Select(Find);

    private Dictionary<TK, T> CreateMap()
    {
        var map = new Dictionary<TK, T>(comparer);
        foreach (var value in _values)
        {
            if (!map.TryAdd(getKey(value), value))
                throw new ArgumentException($"Entity {value} with key {getKey(value)} already mapped! Please make sure" + "there are no repeated keys.");
        }
        return map;
    }
}
