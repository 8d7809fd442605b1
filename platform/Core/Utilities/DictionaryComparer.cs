using System.Runtime.CompilerServices;

namespace Orvalis.Platform.Utilities;

/// <summary>
/// Compares the entries of dictionaries, in any order. Do not use it for hashing, because equal dictionaries can have different
/// hash codes.
/// </summary>
public sealed class DictionaryComparer<TKey, TValue> : IEqualityComparer<IReadOnlyDictionary<TKey, TValue>>
{
    public bool Equals(IReadOnlyDictionary<TKey, TValue>? x, IReadOnlyDictionary<TKey, TValue>? y) => ReferenceEquals(x, y)
        || (x != null && y != null && x.Count == y.Count
            && x.All(entry => y.TryGetValue(entry.Key, out var value) && EqualityComparer<TValue>.Default.Equals(entry.Value, value)));

    public int GetHashCode(IReadOnlyDictionary<TKey, TValue> obj) => RuntimeHelpers.GetHashCode(obj);
}
