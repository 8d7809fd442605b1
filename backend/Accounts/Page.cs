using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>
/// Unit of work: the records that one request works with, as its own copies, of which the ledger keeps those that
/// differ in the end.
/// </summary>
public sealed class Page
{
    private readonly Ledger _ledger;
    private readonly Dictionary<string, (IMessage? Before, IMessage? Now)> _open = [];
    private Action? _kept;

    internal Page(Ledger ledger) => _ledger = ledger;

    /// <summary>What differs from before.</summary>
    internal IEnumerable<Change> Changes =>
        from record in _open
        where !Equals(record.Value.Now, record.Value.Before)
        select new Change(record.Key, record.Value.Before, record.Value.Now);

    /// <summary>The record with a key, or null, read-only: that spares the copy.</summary>
    public T? Read<T>(string key) where T : class, IMessage<T>, new() => _open.TryGetValue(key, out var record) ? (T?)record.Now : _ledger.Find<T>(key);

    /// <summary>The record with a key, or null. Whatever the request changes in it is kept.</summary>
    public T? Find<T>(string key) where T : class, IMessage<T>, new()
    {
        if (_open.TryGetValue(key, out var record))
            return (T?)record.Now;
        var before = _ledger.Find<T>(key);
        var now = before?.Clone();
        _open[key] = (before, now);
        return now;
    }

    /// <summary>The record with a key, made when there is none.</summary>
    public T Open<T>(string key) where T : class, IMessage<T>, new()
    {
        if (Find<T>(key) is { } found)
            return found;
        var made = new T();
        _open[key] = (_open[key].Before, made);
        return made;
    }

    /// <summary>Removes the record with a key, if there is one.</summary>
    public void Remove<T>(string key) where T : class, IMessage<T>, new()
    {
        Find<T>(key);
        _open[key] = (_open[key].Before, null);
    }

    /// <summary>Notes that a player has made one more of something, and removes the oldest when there are too many.</summary>
    /// <param name="list">Where the player's own are noted.</param>
    public void AddLimited<T>(string list, string key, int most) where T : class, IMessage<T>, new()
    {
        var keys = Open<KeysRecord>(list).Keys;
        keys.Add(key);
        while (keys.Count > most)
        {
            Remove<T>(keys[0]);
            keys.RemoveAt(0);
        }
    }

    /// <summary>Changes something beside the records, once it is certain that the request is not refused: what it makes is only charged after its work.</summary>
    public void WhenKept(Action change) => _kept += change;

    internal void Settle() => _kept?.Invoke();
}
