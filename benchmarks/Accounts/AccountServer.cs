using System.Diagnostics;
using System.Globalization;
using System.Net.Sockets;
using Microsoft.Data.Sqlite;
using Taloran.Backend;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks.Accounts;

/// <summary>The account server in a process of its own, which can be killed and started again with what it kept.</summary>
/// <param name="battles">How many battles between players it may run; without any, everybody fights bots.</param>
internal sealed class AccountServer(int battles = 0) : IDisposable
{
    private Process _process = null!;

    /// <summary>Where players connect to: a free port, so that nobody ever meets other servers of this machine.</summary>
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

    /// <summary>The child process whose disk seems to be almost full: runs servers until its input ends.</summary>
    /// <param name="arguments">How many bytes of the disk are reserved.</param>
    public static async Task Run(string[] arguments)
    {
        // Else its log would stand among the measurements.
        Console.SetOut(TextWriter.Null);
        var settings = BackendSettings.Read(Environment.GetEnvironmentVariable) with { AcceptsRemotePlayers = false, ReservedDiskBytes = long.Parse(arguments[0], CultureInfo.InvariantCulture) };
        await using var server = await BackendServer.Start(settings, GameData.Load());
        await Task.Run(Console.In.ReadToEnd);
    }

    /// <summary>Starts the server, and is done when it listens.</summary>
    /// <param name="freeBytes">How many bytes of the disk strangers may fill; null for all that there is.</param>
    public async Task Start(long? freeBytes = null)
    {
        var start = freeBytes == null ? ChildProcess.CreateStartInfo("backend", "--alone") : ChildProcess.CreateStartInfo("account-server", $"{new DriveInfo(Folder).AvailableFreeSpace - freeBytes}");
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

    /// <summary>Lets nobody book a battle any more, as if the disk were full. Everything else is saved.</summary>
    public void RejectResults() =>
        Execute("CREATE TRIGGER full BEFORE INSERT ON records WHEN NEW.key LIKE 'battles/%' BEGIN SELECT RAISE(ROLLBACK, 'disk full'); END");

    /// <summary>Counts how many KB all records have together.</summary>
    public Task<int> CountKilobytes() =>
        Task.FromResult(Convert.ToInt32(Execute("SELECT SUM(LENGTH(key) + LENGTH(value)) / 1000 FROM records"), CultureInfo.InvariantCulture));

    public async Task Kill()
    {
        _process.Kill();
        await _process.WaitForExitAsync();
    }

    /// <summary>Stops the server after a while: players would try again for ever.</summary>
    public async Task Run(TimeSpan time)
    {
        await Task.WhenAny(_process.WaitForExitAsync(), Task.Delay(time));
        if (!_process.HasExited)
            return;
        Console.Error.WriteLine($"The server ended by itself with code {_process.ExitCode}. Its log is in {Folder}.");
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
