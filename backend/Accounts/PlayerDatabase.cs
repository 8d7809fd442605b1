using System.Diagnostics;
using Google.Protobuf;
using Logging;
using Microsoft.Data.Sqlite;

namespace Taloran.Backend.Accounts;

/// <summary>
/// The database of player records. Runs transactions one after another and saves those that arrive together in one go (a group
/// commit). The changes of a transaction are saved completely or not at all, and the caller only gets the result afterwards.
/// </summary>
public sealed class PlayerDatabase : IAsyncDisposable
{
    private const string LogTag = "Ledger";
    private const int MaxBatchSize = 500;
    private const int MaxCachedBytes = 16 * 1024 * 1024;
    private const int MaxRecordSize = 256 * 1024;
    private const int MaxKeyLength = 500;
    private const int ResponsesPerWorkItem = 16;

    // SQLite result codes for a damaged file.
    private const int SqliteCorrupt = 11;
    private const int SqliteNotADatabase = 26;

    // Limits for a batch. The next request has to wait until the whole batch has been processed and saved.
    private const int MaxBatchBlocks = 256;
    private static readonly long MaxBatchTime = Stopwatch.Frequency / 100;

    // How long there must be no errors before the log says that saving works again. An almost full disk still accepts some records.
    private static readonly TimeSpan RecoveryTime = TimeSpan.FromSeconds(65);

    private readonly FairQueue _queue = new();
    private readonly RecordCache _cache = new(MaxCachedBytes);
    private readonly string _file;
    private readonly SqliteConnection _connection;
    private readonly SqliteCommand _read;
    private readonly SqliteCommand _write;
    private readonly SqliteCommand _delete;
    private readonly TimeProvider _time;
    private readonly Task _worker;
    private bool _isFailing;
    private long _lastFailure;

    /// <summary>
    /// Opens a database file or creates it if there is none. Throws if the file is damaged, but does not change it, so that its
    /// data can still be rescued.
    /// </summary>
    /// <param name="wasInUse">Whether the server has run before. If so, an empty file counts as damaged.</param>
    /// <param name="time">Measures the time since the disk last failed.</param>
    public PlayerDatabase(string file, bool wasInUse = false, TimeProvider? time = null)
    {
        (_file, _time) = (file, time ?? TimeProvider.System);
        if (new FileInfo(file) is { Exists: true } found && (found.Length > 0 || wasInUse))
            CheckIntegrity(found);
        // Without the database file, SQLite would delete the write-ahead log, which may contain the players' data.
        else if (new FileInfo(file + "-wal") is { Exists: true, Length: > 0 })
            throw CreateError("It is empty or missing, but its latest changes are still in the -wal file next to it.");
        try
        {
            _connection = OpenConnection(SqliteOpenMode.ReadWriteCreate);
            // Syncs the write-ahead log on every save so that even a power cut loses no confirmed changes. Checkpoints are rare
            // because they block all requests. Each statement runs separately so that all errors are reported.
            Execute("PRAGMA journal_mode = WAL");
            Execute("PRAGMA synchronous = FULL");
            Execute("PRAGMA wal_autocheckpoint = 10000");
            Execute("CREATE TABLE IF NOT EXISTS records (key TEXT PRIMARY KEY, value BLOB NOT NULL) WITHOUT ROWID");
        }
        catch (SqliteException error)
        {
            throw CreateError(error);
        }
        _read = Prepare("SELECT value FROM records WHERE key = $key", "$key");
        _write = Prepare("INSERT INTO records VALUES ($key, $value) ON CONFLICT DO UPDATE SET value = excluded.value", "$key", "$value");
        _delete = Prepare("DELETE FROM records WHERE key = $key", "$key");
        _worker = Task.Factory.StartNew(ProcessRequests, TaskCreationOptions.LongRunning);
    }

    /// <summary>Raised for each record that was saved, before its request completes.</summary>
    public event Action<string, IMessage>? Saved;

    /// <summary>Runs a transaction after all earlier ones with the same share. If it throws, nothing changes.</summary>
    /// <param name="share">The share to charge for the transaction. Null for the server's internal transactions, which run first.</param>
    public Task<T> RunTransaction<T>(Func<Transaction, T> request, DatabaseShare? share = null)
    {
        var entry = new Entry<T>(request, share);
        return _queue.TryAdd(entry) ? entry.Completion : Task.FromException<T>(new ObjectDisposedException(nameof(PlayerDatabase)));
    }

    /// <summary>Reads all records whose keys start with a prefix.</summary>
    public IEnumerable<T> ReadAll<T>(string prefix) where T : IMessage<T>, new()
    {
        using var command = _connection.CreateCommand();
        command.CommandText = "SELECT value FROM records WHERE key >= $from AND key < $to";
        command.Parameters.AddWithValue("$from", prefix);
        command.Parameters.AddWithValue("$to", prefix + char.MaxValue);
        using var rows = command.ExecuteReader();
        while (rows.Read())
            yield return Parse<T>((byte[])rows[0]);
    }

    public async ValueTask DisposeAsync()
    {
        _queue.Close();
        await _worker;
        _read.Dispose();
        _write.Dispose();
        _delete.Dispose();
        await _connection.DisposeAsync();
    }

    /// <summary>Returns the current record with the given key, or null. Do not modify it.</summary>
    internal T? Load<T>(string key) where T : class, IMessage<T>, new()
    {
        if (_cache.TryGet(key, out var known))
            return (T?)known;
        if (key.Length > MaxKeyLength)
            throw ApiException.Invalid("a name is too long");
        var bytes = ReadBytes(key);
        var found = bytes != null ? Parse<T>(bytes) : null;
        _cache.Set(key, found, bytes?.Length ?? 0);
        return found;
    }

    private byte[]? ReadBytes(string key)
    {
        _read.Parameters[0].Value = key;
        try
        {
            return _read.ExecuteScalar() as byte[];
        }
        catch (SqliteException error)
        {
            throw HandleDiskError(error);
        }
    }

    private T Parse<T>(byte[] bytes) where T : IMessage<T>, new()
    {
        var record = new T();
        try
        {
            record.MergeFrom(bytes);
        }
        catch (InvalidProtocolBufferException error)
        {
            throw CreateError(error.Message);
        }
        return record;
    }

    private SqliteConnection OpenConnection(SqliteOpenMode mode)
    {
        var connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = _file, Pooling = false, Mode = mode }.ToString());
        connection.Open();
        return connection;
    }

    // Opens the file read-only because merely closing a writable connection can change it (a checkpoint).
    private void CheckIntegrity(FileInfo file)
    {
        // SQLite would treat an empty file as a new database.
        if (file.Length == 0)
            throw CreateError("It is empty.");
        try
        {
            using var connection = OpenConnection(SqliteOpenMode.ReadOnly);
            using var command = connection.CreateCommand();
            command.CommandText = "PRAGMA quick_check(1)";
            if (command.ExecuteScalar() is var found and not "ok")
                throw CreateError($"{found}");
        }
        catch (SqliteException error)
        {
            throw CreateError(error);
        }
    }

    private IOException CreateError(string details) =>
        new(
            $"{_file} (the player database) is damaged. Replace it with a backup and move the -wal and -shm files away, or move the whole folder away to start over. {details.ReplaceLineEndings(" ")}");

    // A file that cannot be read because of a full disk or missing permissions is not damaged.
    private IOException CreateError(SqliteException error) => error.SqliteErrorCode is SqliteCorrupt or SqliteNotADatabase
        ? CreateError(error.Message)
        : new IOException($"{_file} (the player database) can't be used. Is the disk full, or does the file belong to another user? {error.Message}");

    private void ProcessRequests()
    {
        var batch = new List<Entry>();
        var changes = new Dictionary<string, IMessage?>();
        while (_queue.WaitForEntry())
        {
            var startedAt = Stopwatch.GetTimestamp();
            var (now, blocks) = (startedAt, 0);
            while (batch.Count < MaxBatchSize && blocks < MaxBatchBlocks && now - startedAt < MaxBatchTime && _queue.TryTake(out var entry))
            {
                entry.Run(new Transaction(this), changes, _cache);
                batch.Add(entry);
                blocks += entry.Blocks;
                var previous = now;
                now = Stopwatch.GetTimestamp();
                _queue.Charge(entry, now - previous);
            }
            var error = Save(changes);
            var saveTime = Stopwatch.GetTimestamp() - now;
            foreach (var entry in batch.Where(static entry => entry.Blocks > 0))
                _queue.Charge(entry, saveTime * entry.Blocks / blocks);
            // Completes requests on other threads so that the next ones do not have to wait. Several share a work item because
            // waking a thread costs more than completing a request.
            foreach (var group in batch.Chunk(ResponsesPerWorkItem))
            {
                ThreadPool.QueueUserWorkItem(_ =>
                {
                    foreach (var entry in group)
                        entry.Complete(error);
                });
            }
            batch.Clear();
            changes.Clear();
            _cache.Trim();
        }
    }

    private Exception? Save(Dictionary<string, IMessage?> changes)
    {
        if (changes.Count == 0)
            return null;
        try
        {
            using (var transaction = _connection.BeginTransaction())
            {
                _write.Transaction = _delete.Transaction = transaction;
                foreach (var (key, record) in changes)
                {
                    var bytes = record?.ToByteArray();
                    var command = bytes == null ? _delete : _write;
                    command.Parameters[0].Value = key;
                    if (bytes != null)
                        command.Parameters[1].Value = bytes;
                    command.ExecuteNonQuery();
                }
                transaction.Commit();
            }
            if (_isFailing && _time.GetElapsedTime(_lastFailure) > RecoveryTime)
            {
                Logger.LogWarn(LogTag, "Saving works again.");
                _isFailing = false;
            }
        }
        catch (SqliteException error)
        {
            _cache.Clear();
            return HandleDiskError(error);
        }
        // Error isolation: the next requests must still be served, whatever the error is.
        catch (Exception error)
        {
            Logger.LogError(LogTag, $"{changes.Count} records could not be saved.", error);
            // Rollback: the cache contains changes that were not saved.
            _cache.Clear();
            return error;
        }
        foreach (var (key, record) in changes)
        {
            if (record != null)
                RaiseSaved(key, record);
        }
        return null;
    }

    /// <summary>Logs a disk error and returns a maintenance notice for clients, which retry later.</summary>
    private ApiException HandleDiskError(SqliteException error)
    {
        // Logs this only once, not for every request, because the disk may be full for hours.
        if (!_isFailing)
            Logger.LogError(
                LogTag,
                $"{CreateError(error).Message} Players see a maintenance notice until this is fixed. If the server stops before then, recent battle results may be lost.");
        (_isFailing, _lastFailure) = (true, _time.GetTimestamp());
        return ApiException.Maintenance("nothing can be saved");
    }

    private void RaiseSaved(string key, IMessage record)
    {
        try
        {
            Saved?.Invoke(key, record);
        }
        catch (Exception error)
        {
            Logger.LogError(LogTag, "A Saved event handler failed.", error);
        }
    }

    private void Execute(string text)
    {
        using var command = _connection.CreateCommand();
        command.CommandText = text;
        command.ExecuteNonQuery();
    }

    private SqliteCommand Prepare(string text, params string[] parameters)
    {
        var command = _connection.CreateCommand();
        command.CommandText = text;
        foreach (var parameter in parameters)
            command.Parameters.Add(new SqliteParameter(parameter, null));
        return command;
    }

    internal abstract class Entry(DatabaseShare? share)
    {
        public DatabaseShare? Share => share;

        /// <summary>The number of disk blocks to save.</summary>
        public int Blocks { get; protected set; }

        public abstract void Run(Transaction transaction, Dictionary<string, IMessage?> changes, RecordCache records);

        /// <summary>Completes the caller's task once it is known whether the changes were saved.</summary>
        public abstract void Complete(Exception? error);
    }

    private sealed class Entry<T>(Func<Transaction, T> request, DatabaseShare? share) : Entry(share)
    {
        private readonly TaskCompletionSource<T> _completion = new();
        private T? _result;
        private Exception? _requestError;

        public Task<T> Completion => _completion.Task;

        public override void Run(Transaction transaction, Dictionary<string, IMessage?> changes, RecordCache records)
        {
            try
            {
                _result = request(transaction);
                var changed = transaction.Changes.ToArray();
                if (changed.Any(static change => change.Bytes > MaxRecordSize))
                    throw ApiException.Invalid("a record is too large");
                Share?.Charge(changed);
                foreach (var change in changed)
                    records.Set(change.Key, changes[change.Key] = change.Record, change.Bytes);
                Blocks = changed.Sum(static change => Math.Max(1, change.Blocks));
                transaction.RunAcceptedActions();
            }
            catch (Exception error)
            {
                _requestError = error;
            }
        }

        public override void Complete(Exception? error)
        {
            if ((_requestError ?? error) is { } failure)
                _completion.SetException(failure);
            else
                _completion.SetResult(_result!);
        }
    }
}
