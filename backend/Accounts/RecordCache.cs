using System.Runtime.InteropServices;
using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>A cache of records, and of the absence of others (negative caching), that is emptied when they take too much memory together.</summary>
/// <param name="maxBytes">How many bytes they may have on the disk. In memory they take several times as much.</param>
internal sealed class RecordCache(long maxBytes)
{
    // A small record costs more than what is in it.
    private const int OverheadBytes = 300;

    private readonly Dictionary<string, (IMessage? Record, int Bytes)> _records = [];

    /// <summary>How many bytes are remembered.</summary>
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

    /// <summary>Begins anew when it has grown too large.</summary>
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
