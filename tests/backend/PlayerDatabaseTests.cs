/*
 * Runs PlayerDatabase against real SQLite files to check rollback, fairness between clients,
 * caching, save errors and recovery after a crash or damage. Most tests store data through Write,
 * which gives the records "one" and "other" the same number in one transaction, so a lost or
 * half-saved change shows up as a wrong or unequal value. Execute opens a second connection to the
 * same file to break or repair the schema behind the running database. Copy and Read take
 * snapshots of files that are still open, which lets a test open the state a killed process would
 * leave. Reopening a file, rather than asking the same instance again, is what proves that
 * something reached the disk.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using Logging;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Time.Testing;
using Taloran.Backend.Accounts;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

public sealed class PlayerDatabaseTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of this class for each test case, so each one gets its own
    /// folder and can reuse the name players.db.
    /// </summary>
    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public async Task Failed_transaction_changes_nothing()
    {
        await using var database = new PlayerDatabase(Path.Combine(_folder, "players.db"));
        await Write(database, 1);

        await Assert.ThrowsAsync<ApiException>(() => database.RunTransaction<int>(static transaction =>
        {
            // The change is made before the exception, so there is something to undo. The later
            // read goes through the same instance, so the old value must be back there too, not
            // just in the file.
            transaction.GetOrCreate<OwnerRecord>("one").Account = "2";
            throw ApiException.Conflict("after all");
        }));

        Assert.Equal("1", await database.RunTransaction(static transaction => transaction.FindForUpdate<OwnerRecord>("one")!.Account));
    }

    [Fact]
    public async Task Request_overtakes_a_long_queue_of_requests_from_another_client()
    {
        await using var database = new PlayerDatabase(Path.Combine(_folder, "players.db"));
        var (greedy, done) = (new DatabaseShare(), 0);

        // Queued on the database's own thread so that all requests are waiting before the first one starts.
        var before = await await database.RunTransaction(transaction =>
        {
            // These 100 requests need at least 500 ms together, and all share one DatabaseShare,
            // so they count as a single client.
            for (var i = 0; i < 100; i++)
            {
                _ = database.RunTransaction(
                    _ =>
                    {
                        Thread.Sleep(5);
                        return done++;
                    },
                    greedy);
            }
            // Returns the inner task instead of waiting for it, because it can only run after this
            // transaction has ended. That is why the caller awaits twice: first for the task, then
            // for its number.
            return database.RunTransaction(_ => done, new DatabaseShare());
        });

        // The value is how many greedy requests had finished when the other client was served.
        // Strict first-come order would give 100.
        Assert.InRange(before, 0, 50);
    }

    [Fact]
    public async Task Clients_are_served_between_the_slow_saves_of_another_client()
    {
        const int SaveTime = 20;
        await using var database = new PlayerDatabase(Path.Combine(_folder, "players.db"));
        // Only the record "0" causes a delay, so a transaction that saves 300 records is slowed
        // once and not 300 times.
        database.Saved += static (key, _) => Thread.Sleep(key == "0" ? SaveTime : 0);
        var (greedy, player) = (new DatabaseShare(), new DatabaseShare());
        var (served, servedBetween) = (TimeSpan.Zero, TimeSpan.Zero);

        // Both clients queue their requests from inside a transaction, so neither gets a head
        // start.
        await await database.RunTransaction(transaction => Task.WhenAll(RunMany(greedy, 8, SaveMuch), RunMany(player, 200, Read)));

        // The first seven slow saves take at least 7 * SaveTime. The player must get at least half of that.
        Assert.InRange(servedBetween.TotalMilliseconds, 7 * SaveTime / 2, double.MaxValue);

        Task RunMany(DatabaseShare share, int count, Func<Transaction, bool> work) =>
            Task.WhenAll(Enumerable.Range(0, count).Select(_ => database.RunTransaction(work, share)));

        bool SaveMuch(Transaction transaction)
        {
            // New GUIDs make each of the 300 values differ from the stored one, so every round has
            // real changes to save.
            for (var i = 0; i < 300; i++)
                transaction.GetOrCreate<OwnerRecord>($"{i}").Account = $"{Guid.NewGuid()}";
            // Each run overwrites this, so the final value is the reading time served before the
            // eighth greedy transaction. Seven slow saves precede it, which gives a minimum of 7 *
            // 20 / 2 = 70 ms. The 200 reads sleep for about 200 ms or more in total, enough to
            // reach that.
            servedBetween = served;
            return true;
        }

        bool Read(Transaction transaction)
        {
            // Measures the real duration because Thread.Sleep(1) can take much longer than 1 ms,
            // depending on the system timer.
            var began = Stopwatch.GetTimestamp();
            Thread.Sleep(1);
            served += Stopwatch.GetElapsedTime(began);
            return true;
        }
    }

    [Fact]
    public async Task Oversized_records_are_rejected_and_not_saved()
    {
        var file = Path.Combine(_folder, "players.db");
        await using (var database = new PlayerDatabase(file))
        {
            await Write(database, 1);
            await Assert.ThrowsAsync<ApiException>(() =>
                database.RunTransaction(static transaction => transaction.GetOrCreate<OwnerRecord>("one").Account = new string('x', 1_000_000)));
            // The first attempt has an oversized value, this one an oversized key. Both must fail
            // without harming the record saved before.
            await Assert.ThrowsAsync<ApiException>(() =>
                database.RunTransaction(static transaction => transaction.GetOrCreate<OwnerRecord>(new string('x', 1_000_000)).Account = "1"));
        }
        await using var reopened = new PlayerDatabase(file);
        Assert.Equal("1", await reopened.RunTransaction(static transaction => transaction.FindForUpdate<OwnerRecord>("one")!.Account));
    }

    [Fact]
    public async Task Removed_record_is_still_gone_after_a_restart()
    {
        var file = Path.Combine(_folder, "players.db");
        await using (var database = new PlayerDatabase(file))
        {
            await Write(database, 1);
            await database.RunTransaction(static transaction =>
            {
                transaction.Remove<OwnerRecord>("other");
                // Removing a key that doesn't exist must not fail the transaction or undo the
                // removal before it.
                transaction.Remove<OwnerRecord>("never there");
                return true;
            });
            Assert.Null(await database.RunTransaction(static transaction => transaction.FindForUpdate<OwnerRecord>("other")));
        }
        await using var reopened = new PlayerDatabase(file);
        Assert.Equal(
            ("1", null),
            await reopened.RunTransaction(static transaction =>
                (transaction.FindForUpdate<OwnerRecord>("one")!.Account, transaction.FindForUpdate<OwnerRecord>("other"))));
    }

    [Fact]
    public async Task Record_cache_is_trimmed_after_many_reads()
    {
        await using var database = new PlayerDatabase(Path.Combine(_folder, "players.db"));
        await Write(database, 1);
        // Weak references don't keep the keys alive, so after a collection the survivors are those
        // that something else, such as the cache, still holds.
        var keys = new List<WeakReference>();
        for (var i = 0; i < 50_000; i += 500)
        {
            // The lambda captures the loop variable itself. Awaiting each transaction before the
            // next step keeps its range of 500 keys fixed while it runs.
            await database.RunTransaction(transaction =>
            {
                for (var j = i; j < i + 500; j++)
                {
                    var key = $"{new string('x', 400)}{j}";
                    keys.Add(new WeakReference(key));
                    // None of these keys was ever written, so this covers lookups that find
                    // nothing.
                    transaction.Read<OwnerRecord>(key);
                }
                return true;
            });
        }

        GC.Collect();
        Assert.InRange(keys.Count(static key => key.IsAlive), 0, 20_000);
        Assert.Equal("1", await database.RunTransaction(static transaction => transaction.FindForUpdate<OwnerRecord>("one")!.Account));
    }

    [Fact]
    public async Task Database_rejects_writes_but_not_reads_while_the_disk_is_full()
    {
        var file = Path.Combine(_folder, "players.db");
        await using var database = new PlayerDatabase(file);
        await Write(database, 1);

        // Like a full disk, this rolls back the whole transaction.
        Execute(file, "CREATE TRIGGER full BEFORE INSERT ON records BEGIN SELECT RAISE(ROLLBACK, 'disk full'); END");
        // The second failing write shows that the first one didn't stop the database from
        // answering. The timeout turns a hang into a test failure.
        for (var i = 2; i < 4; i++)
            Assert.Equal("TVR-503", (await Assert.ThrowsAsync<ApiException>(() => Write(database, i).WaitAsync(TimeSpan.FromMinutes(1)))).Code);
        Assert.Equal("1", await database.RunTransaction(static transaction => transaction.FindForUpdate<OwnerRecord>("one")!.Account));

        // The same instance must resume saving once the cause is gone, without being reopened.
        Execute(file, "DROP TRIGGER full");
        Assert.True(await Write(database, 5).WaitAsync(TimeSpan.FromMinutes(1)));
    }

    [Fact]
    public async Task Intermittent_save_errors_are_logged_once_until_saving_works_reliably()
    {
        var file = Path.Combine(_folder, "players.db");
        var (clock, messages) = (new FakeTimeProvider(), new ConcurrentQueue<string>());
        // Time moves only through Advance, so the test controls exactly how long saving has
        // worked.
        await using var database = new PlayerDatabase(file, time: clock);
        Log.ProcessWide.Received += OnLogged;
        for (var i = 0; i < 3; i++)
        {
            // Saving fails at 0, 50 and 100 seconds and works in between. Working for 50 seconds
            // must not count as reliable, so the three failures yield one message.
            Execute(file, "CREATE TRIGGER full BEFORE INSERT ON records BEGIN SELECT RAISE(ROLLBACK, 'disk full'); END");
            await Assert.ThrowsAsync<ApiException>(() => Write(database, 1));
            Execute(file, "DROP TRIGGER full");
            await Write(database, 2);
            clock.Advance(TimeSpan.FromSeconds(50));
            await Write(database, 3);
        }
        Assert.Contains(file, Assert.Single(messages));

        // The clock goes from 150 to 200 seconds, 100 after the last failure. The next write now
        // reports the recovery, and the one after it must add nothing, which makes two messages.
        clock.Advance(TimeSpan.FromSeconds(50));
        await Write(database, 4);
        await Write(database, 5);
        Log.ProcessWide.Received -= OnLogged;

        Assert.Equal(2, messages.Count);

        void OnLogged(LogEntry entry)
        {
            // The event is process-wide, so entries from elsewhere can arrive here and have to be
            // filtered.
            if (entry.Text.Contains(file, StringComparison.Ordinal) || entry.Text.Contains("Saving works again", StringComparison.Ordinal))
                messages.Enqueue(entry.Text);
        }
    }

    [Fact]
    public async Task Requests_get_a_maintenance_error_while_the_database_is_unreadable()
    {
        var file = Path.Combine(_folder, "players.db");
        await using var database = new PlayerDatabase(file);

        // Renaming the table makes statements on it fail while the file itself stays a valid
        // database.
        Execute(file, "ALTER TABLE records RENAME TO lost");
        Assert.Equal("TVR-503", (await Assert.ThrowsAsync<ApiException>(() => Write(database, 1))).Code);
        Execute(file, "ALTER TABLE lost RENAME TO records");

        Assert.True(await Write(database, 1));
    }

    [Fact]
    public async Task Write_succeeds_even_if_a_Saved_handler_throws()
    {
        await using var database = new PlayerDatabase(Path.Combine(_folder, "players.db"));
        database.Saved += static (_, _) => throw new InvalidOperationException("not now");
        // The second write shows that the database still works after the handler threw during the
        // first.
        for (var i = 1; i < 3; i++)
            Assert.True(await Write(database, i).WaitAsync(TimeSpan.FromMinutes(1)));
    }

    [Fact]
    public async Task Server_crash_neither_loses_saved_changes_nor_saves_half_a_transaction()
    {
        await using var database = new PlayerDatabase(Path.Combine(_folder, "players.db"));
        for (var i = 1; i <= 100; i++)
        {
            await Write(database, i);
            if (i % 10 != 0)
                continue;
            // Copies the files while the next requests are running, which captures what a killed process would leave behind.
            var next = Enumerable.Range(i + 1, 5).Select(number => Write(database, number)).ToArray();
            var copy = Directory.CreateDirectory(Path.Combine(_folder, $"crash {i}")).FullName;
            // The WAL is copied first. In the other order, a checkpoint between the copies could
            // move changes into the main file after it was copied and let the WAL be overwritten,
            // so neither copy would contain them.
            foreach (var file in (string[])["players.db-wal", "players.db"])
                Copy(Path.Combine(_folder, file), Path.Combine(copy, file));
            await Task.WhenAll(next);

            await using var found = new PlayerDatabase(Path.Combine(copy, "players.db"));
            var (one, other) = await found.RunTransaction(static transaction =>
                (transaction.FindForUpdate<OwnerRecord>("one")!.Account, transaction.FindForUpdate<OwnerRecord>("other")!.Account));
            Assert.Equal(one, other);
            // Write i was awaited before copying, so it must be present, while the five later ones
            // may or may not be. For i = 10, any value from 10 to 15 is valid.
            Assert.InRange(int.Parse(one), i, i + 5);
        }
    }

    /// <summary>
    /// The cases overwrite the 100-byte SQLite header, then bytes 12288 to 16383, which is the
    /// fourth page at the default page size, and finally three bytes right after the text of one
    /// account key.
    /// </summary>
    [Theory]
    [InlineData(0, 100)]
    [InlineData(4096 * 3, 4096)]
    [InlineData(null, 3)]
    public async Task Damaged_database_is_rejected_and_left_unchanged(int? start, int length)
    {
        var folder = Directory.CreateDirectory(Path.Combine(_folder, "damaged")).FullName;
        var file = Path.Combine(folder, "players.db");
        await using (var database = new PlayerDatabase(Path.Combine(_folder, "players.db")))
        {
            for (var i = 0; i < 100; i++)
                await database.RunTransaction(transaction =>
                    transaction.GetOrCreate<AccountRecord>($"{RecordKeys.AccountPrefix}{i}").State =
                        new AuthenticateResponse { AccessToken = new string('x', 200) });
            await Write(database, 1);
            // Moves the accounts from the WAL into the main file, where the damage is done. The
            // write after it leaves something in the WAL again.
            Execute(Path.Combine(_folder, "players.db"), "PRAGMA wal_checkpoint");
            await Write(database, 2);
            // The copy looks as if the server had been killed: its last changes are still in a separate file.
            foreach (var part in (string[])["players.db-wal", "players.db"])
                Copy(Path.Combine(_folder, part), Path.Combine(folder, part));
        }
        var before = File.ReadAllBytes(file);
        using (var stream = File.OpenWrite(file))
        {
            stream.Position = start ?? before.AsSpan().IndexOf("account/50"u8) + "account/50".Length;
            stream.Write(Enumerable.Repeat((byte)0xff, length).ToArray());
        }
        byte[][] damaged = [File.ReadAllBytes(file), File.ReadAllBytes(file + "-wal")];
        PlayerDatabase? opened = null;

        // The error may come from the constructor or only from reading, so both are inside the
        // lambda. Count forces the records to be enumerated.
        var error = Assert.ThrowsAny<IOException>(() => (opened = new PlayerDatabase(file)).ReadAll<AccountRecord>(RecordKeys.AccountPrefix).Count());

        Assert.Contains(file, error.Message, StringComparison.Ordinal);
        // Compared before disposal, because closing the last connection can checkpoint the WAL and
        // change both files.
        Assert.Equal(damaged, [Read(file), Read(file + "-wal")]);
        if (opened != null)
            await opened.DisposeAsync();
    }

    [Fact]
    public async Task Missing_database_is_not_recreated_over_its_remaining_WAL_file()
    {
        var log = Path.Combine(_folder, "lost.db-wal");
        await using (var database = new PlayerDatabase(Path.Combine(_folder, "players.db")))
        {
            await Write(database, 1);
            // Copied while the database is open, since SQLite normally deletes the WAL when the
            // last connection closes. No lost.db is ever created beside it.
            Copy(Path.Combine(_folder, "players.db-wal"), log);
        }
        var before = File.ReadAllBytes(log);

        Assert.Throws<IOException>(() => new PlayerDatabase(Path.Combine(_folder, "lost.db")));

        Assert.Equal(before, File.ReadAllBytes(log));
    }

    private static Task<bool> Write(PlayerDatabase database, int number) => database.RunTransaction(transaction =>
    {
        transaction.GetOrCreate<OwnerRecord>("one").Account = $"{number}";
        transaction.GetOrCreate<OwnerRecord>("other").Account = $"{number}";
        return true;
    });

    internal static void Execute(string file, string text)
    {
        // Without pooling, disposing the connection really closes the file. A pooled one would
        // keep it open and could get in the way of later copying, reopening or deleting.
        using var connection = new SqliteConnection($"Data Source={file};Pooling=False");
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText = text;
        command.ExecuteNonQuery();
    }

    private static void Copy(string from, string to) => File.WriteAllBytes(to, Read(from));

    /// <summary>Reads a file that a server may have open or may be replacing.</summary>
    internal static byte[] Read(string path)
    {
        // The sharing flags allow other handles to write or delete the file. File.ReadAllBytes
        // doesn't, and can fail on Windows while a database has the file open.
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }
}
