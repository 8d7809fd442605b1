using System.Runtime.CompilerServices;

namespace Orvalis.Platform.Utilities;

/// <summary>Finds dictionaries equal that hold the same, in whatever order. Their hash codes differ all the same: it serves for comparing alone.</summary>
public sealed class DictionaryComparer<TKey, TValue> : IEqualityComparer<IReadOnlyDictionary<TKey, TValue>>
{
    public bool Equals(IReadOnlyDictionary<TKey, TValue>? x, IReadOnlyDictionary<TKey, TValue>? y) => ReferenceEquals(x, y)
        || (x != null && y != null && x.Count == y.Count && x.All(entry => y.TryGetValue(entry.Key, out var value) && EqualityComparer<TValue>.Default.Equals(entry.Value, value)));

    public int GetHashCode(IReadOnlyDictionary<TKey, TValue> obj) => RuntimeHelpers.GetHashCode(obj);
}
