using System.Runtime.InteropServices;
using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>Caches records, and the keys that have no record (negative caching). Cleared when it becomes too large.</summary>
/// <param name="maxBytes">
/// The limit for <see cref="Bytes"/>, which is based on the size of the records on the disk. In memory, they take up several
/// times as much.
/// </param>
internal sealed class RecordCache(long maxBytes)
{
    // The overhead of each record. For small records, it is larger than the content.
    private const int OverheadBytes = 300;

    private readonly Dictionary<string, (IMessage? Record, int Bytes)> _records = [];

    /// <summary>The size of the cached records, including their overhead.</summary>
    public long Bytes { get; private set; }

    public bool TryGet(string key, out IMessage? record)
    {
        var found = _records.TryGetValue(key, out var entry);
        record = entry.Record;
        return found;
    }

    public void Set(string key, IMessage? record, int bytes)
    {
        ref var entry = ref CollectionsMarshal.GetValueRefOrAddDefault(_records, key, out _);
        bytes += OverheadBytes + 2 * key.Length;
        Bytes += bytes - entry.Bytes;
        entry = (record, bytes);
    }

    /// <summary>Clears the cache if it has become too large.</summary>
    public void Trim()
    {
        if (Bytes > maxBytes)
            Clear();
    }

    public void Clear()
    {
        _records.Clear();
        Bytes = 0;
    }
}
