using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>
/// Unit of work: the records that one request works with, as its own copies, of which the ledger keeps those that
/// differ in the end.
/// </summary>
public sealed class Transaction
{
    private readonly PlayerDatabase _database;
    private readonly Dictionary<string, (IMessage? Before, IMessage? Now)> _records = [];
    private Action? _accepted;

    internal Transaction(PlayerDatabase database) => _database = database;

    /// <summary>What differs from before.</summary>
    internal IEnumerable<Change> Changes =>
        from record in _records
        where !Equals(record.Value.Now, record.Value.Before)
        select new Change(record.Key, record.Value.Before, record.Value.Now);

    /// <summary>The record with a key, or null, read-only: that spares the copy.</summary>
    public T? Read<T>(string key) where T : class, IMessage<T>, new() => _records.TryGetValue(key, out var record) ? (T?)record.Now : _database.Load<T>(key);

    /// <summary>The record with a key, or null. Whatever the request changes in it is kept.</summary>
    public T? FindForUpdate<T>(string key) where T : class, IMessage<T>, new()
    {
        if (_records.TryGetValue(key, out var record))
            return (T?)record.Now;
        var before = _database.Load<T>(key);
        var now = before?.Clone();
        _records[key] = (before, now);
        return now;
    }

    /// <summary>The record with a key, made when there is none.</summary>
    public T GetOrCreate<T>(string key) where T : class, IMessage<T>, new()
    {
        if (FindForUpdate<T>(key) is { } found)
            return found;
        var created = new T();
        _records[key] = (_records[key].Before, created);
        return created;
    }

    /// <summary>Removes the record with a key, if there is one.</summary>
    public void Remove<T>(string key) where T : class, IMessage<T>, new()
    {
        FindForUpdate<T>(key);
        _records[key] = (_records[key].Before, null);
    }

    /// <summary>Notes that a player has made one more of something, and removes the oldest when there are too many.</summary>
    /// <param name="listKey">Where the player's own are noted.</param>
    public void AddLimited<T>(string listKey, string key, int limit) where T : class, IMessage<T>, new()
    {
        var keys = GetOrCreate<KeysRecord>(listKey).Keys;
        keys.Add(key);
        while (keys.Count > limit)
        {
            Remove<T>(keys[0]);
            keys.RemoveAt(0);
        }
    }

    /// <summary>Changes something beside the records, once it is certain that the request is not refused: what it makes is only charged after its work.</summary>
    public void OnAccepted(Action action) => _accepted += action;

    internal void RunAcceptedActions() => _accepted?.Invoke();
}
