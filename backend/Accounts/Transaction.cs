using Google.Protobuf;

namespace Taloran.Backend.Accounts;

/// <summary>
/// Unit of work: contains copies of the records that a request may change. If the request succeeds, the database saves those that
/// have changed.
/// </summary>
public sealed class Transaction
{
    private readonly PlayerDatabase _database;
    private readonly Dictionary<string, (IMessage? Before, IMessage? Now)> _records = [];
    private Action? _accepted;

    internal Transaction(PlayerDatabase database) => _database = database;

    /// <summary>The records that differ from their previous version.</summary>
    internal IEnumerable<Change> Changes =>
        from record in _records
        where !Equals(record.Value.Now, record.Value.Before)
        select new Change(record.Key, record.Value.Before, record.Value.Now);

    /// <summary>Returns a record without copying it, or null if there is none. Do not modify the record.</summary>
    public T? Read<T>(string key) where T : class, IMessage<T>, new() => _records.TryGetValue(key, out var record) ? (T?)record.Now : _database.Load<T>(key);

    /// <summary>Returns a record, or null if there is none. Changes to the record are saved.</summary>
    public T? FindForUpdate<T>(string key) where T : class, IMessage<T>, new()
    {
        if (_records.TryGetValue(key, out var record))
            return (T?)record.Now;
        var before = _database.Load<T>(key);
        var now = before?.Clone();
        _records[key] = (before, now);
        return now;
    }

    /// <summary>Returns a record and creates it if there is none. Changes to the record are saved.</summary>
    public T GetOrCreate<T>(string key) where T : class, IMessage<T>, new()
    {
        if (FindForUpdate<T>(key) is { } found)
            return found;
        var created = new T();
        _records[key] = (_records[key].Before, created);
        return created;
    }

    /// <summary>Removes a record, if there is one.</summary>
    public void Remove<T>(string key) where T : class, IMessage<T>, new()
    {
        FindForUpdate<T>(key);
        _records[key] = (_records[key].Before, null);
    }

    /// <summary>Adds the key of a new record to a player's list. If the list becomes too long, removes the oldest records.</summary>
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

    /// <summary>
    /// Runs an action once the request can no longer be rejected, but before its records are saved. Use this for all changes
    /// outside the records.
    /// </summary>
    public void OnAccepted(Action action) => _accepted += action;

    internal void RunAcceptedActions() => _accepted?.Invoke();
}
