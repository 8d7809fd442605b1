using System.Diagnostics;
using System.Globalization;
using System.Net.Sockets;
using Microsoft.Data.Sqlite;
using Taloran.Backend;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks.Accounts;

/// <summary>An account server in a separate process, which can be killed and restarted with the same data.</summary>
/// <param name="battles">The number of battles between players that can run at the same time. With 0, all players fight
/// bots.</param>
internal sealed class AccountServer(int battles = 0) : IDisposable
{
    private Process _process = null!;

    /// <summary>The port for players. A fixed port could already belong to another server on this computer.</summary>
    public int Port { get; } = ClusterServices.FindPort();

    public string Folder { get; } = Directory.CreateTempSubdirectory("taloran").FullName;

    public string CertificateFile => Path.Combine(Folder, "ca_root.crt");

    public double Megabytes
    {
        get
        {
            _process.Refresh();
            return _process.WorkingSet64 / 1e6;
        }
    }

    public double ProcessorSeconds => _process.TotalProcessorTime.TotalSeconds;

    /// <summary>
    /// Runs in the child process. Starts a server whose disk seems to be almost full, and stops it when standard input ends.
    /// </summary>
    /// <param name="arguments">The number of reserved bytes on the disk.</param>
    public static async Task Run(string[] arguments)
    {
        // Hides the server's log, which would otherwise appear among the measurements.
        Console.SetOut(TextWriter.Null);
        var reservedBytes = long.Parse(arguments[0], CultureInfo.InvariantCulture);
        var settings = BackendSettings.Read(Environment.GetEnvironmentVariable) with { AcceptsRemotePlayers = false, ReservedDiskBytes = reservedBytes };
        await using var server = await BackendServer.Start(settings, GameData.Load());
        await Task.Run(Console.In.ReadToEnd);
    }

    /// <summary>Starts the server and waits until it accepts connections.</summary>
    /// <param name="freeBytes">The number of bytes that clients can use on the disk, or null for all free space.</param>
    public async Task Start(long? freeBytes = null)
    {
        var start = freeBytes == null
            ? ChildProcess.CreateStartInfo("backend", "--alone")
            : ChildProcess.CreateStartInfo("account-server", $"{new DriveInfo(Folder).AvailableFreeSpace - freeBytes}");
        start.RedirectStandardInput = true;
        start.Environment["TALORAN_SERVER_FOLDER"] = Folder;
        start.Environment["TALORAN_SERVER_PORT"] = $"{Port}";
        start.Environment["TALORAN_BATTLES"] = $"{battles}";
        _process = Process.Start(start)!;
        while (true)
        {
            try
            {
                using var connection = new TcpClient("127.0.0.1", Port);
                return;
            }
            catch (SocketException)
            {
                await Run(TimeSpan.FromMilliseconds(20));
            }
        }
    }

    /// <summary>
    /// Makes the server unable to save battle results, as if the disk were full. Other data can still be saved, unless it is part
    /// of the same transaction.
    /// </summary>
    public void RejectResults() =>
        Execute("CREATE TRIGGER full BEFORE INSERT ON records WHEN NEW.key LIKE 'battles/%' BEGIN SELECT RAISE(ROLLBACK, 'disk full'); END");

    /// <summary>Returns the total size of all records in KB.</summary>
    public Task<int> CountKilobytes() =>
        Task.FromResult(Convert.ToInt32(Execute("SELECT SUM(LENGTH(key) + LENGTH(value)) / 1000 FROM records"), CultureInfo.InvariantCulture));

    public async Task Kill()
    {
        _process.Kill();
        await _process.WaitForExitAsync();
    }

    /// <summary>
    /// Waits for the given time. If the server stops in the meantime, exits the program, because the simulated players would
    /// retry forever.
    /// </summary>
    public async Task Run(TimeSpan time)
    {
        await Task.WhenAny(_process.WaitForExitAsync(), Task.Delay(time));
        if (!_process.HasExited)
            return;
        Console.Error.WriteLine($"The server stopped unexpectedly with code {_process.ExitCode}. Its log is in {Folder}.");
        Environment.Exit(1);
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
        Directory.Delete(Folder, true);
    }

    private object? Execute(string command)
    {
        using var database = new SqliteConnection($"Data Source={Path.Combine(Folder, "players.db")};Pooling=False");
        database.Open();
        using var work = database.CreateCommand();
        work.CommandText = command;
        return work.ExecuteScalar();
    }
}
