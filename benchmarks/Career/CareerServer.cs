using System.Diagnostics;
using System.Globalization;
using Microsoft.Extensions.Time.Testing;
using Taloran.Backend;
using Taloran.Client.App;
using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks.Career;

/// <summary>
/// The game's servers in a separate process. The benchmark controls their time and can kill them at any moment.
/// </summary>
internal sealed class CareerServer : IDisposable
{
    private const string Done = "done";

    // Derived from the process id because several of these benchmarks can run at the same time.
    private static readonly int Port = 12_000 + Environment.ProcessId % 10_000 * 2;

    private readonly string _folder = Directory.CreateTempSubdirectory("taloran").FullName;
    private Process _process;
    private DateTimeOffset _restartsAt;

    public CareerServer(DateTimeOffset now) => _process = Start(now);

    public ServerSettings Settings => new(new ServerAddress("localhost", Port, Port + 1), _folder, Path.Combine(_folder, "ca_root.crt"));

    /// <summary>How many times the server was killed.</summary>
    public int Kills { get; private set; }

    /// <summary>
    /// Runs in the child process. Starts a server that reads its time from standard input, and stops it when the input ends.
    /// </summary>
    public static async Task Run()
    {
        var game = GameData.Load();
        var clock = new FakeTimeProvider(Parse(Console.ReadLine()!));
        var settings = BackendSettings.Read(Environment.GetEnvironmentVariable) with { AcceptsRemotePlayers = false };
        await using var server = await BackendServer.Start(settings, game, clock, new Random((int)clock.GetUtcNow().ToUnixTimeSeconds()));
        Console.WriteLine(Done);
        while (Console.ReadLine() is { } line)
        {
            if (Parse(line) is var now && now > clock.GetUtcNow())
                clock.SetUtcNow(now);
            Console.WriteLine(Done);
        }
    }

    /// <summary>
    /// Advances the server's time. If the server was killed, restarts it, but not before the time given to <see cref="KillUntil"/>.
    /// </summary>
    public void AdvanceTo(DateTimeOffset now)
    {
        if (now < _restartsAt || (!_process.HasExited && SendTime(_process, now)))
            return;
        // The port is only free once the process has exited completely.
        _process.WaitForExit();
        _process = Start(now);
    }

    /// <summary>Kills the server after a delay, without giving it time to save anything.</summary>
    public void Kill(TimeSpan delay)
    {
        var victim = _process;
        Kills++;
        Task.Run(async () =>
        {
            await Task.Delay(delay);
            victim.Kill();
        });
    }

    /// <summary>Kills the server. It is not restarted before the given time.</summary>
    public void KillUntil(DateTimeOffset restartsAt)
    {
        _restartsAt = restartsAt;
        Kills++;
        _process.Kill();
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
        Directory.Delete(_folder, true);
    }

    private static DateTimeOffset Parse(string milliseconds) => DateTimeOffset.FromUnixTimeMilliseconds(long.Parse(milliseconds, CultureInfo.InvariantCulture));

    private static bool SendTime(Process process, DateTimeOffset now)
    {
        try
        {
            process.StandardInput.WriteLine(now.ToUnixTimeMilliseconds());
            // Skips lines of the server's log.
            while (process.StandardOutput.ReadLine() is { } line)
            {
                if (line == Done)
                    return true;
            }
            return false;
        }
        catch (IOException)
        {
            return false;
        }
    }

    private Process Start(DateTimeOffset now)
    {
        var start = ChildProcess.CreateStartInfo("career-server");
        start.RedirectStandardInput = start.RedirectStandardOutput = true;
        start.Environment["TALORAN_SERVER_FOLDER"] = _folder;
        start.Environment["TALORAN_SERVER_PORT"] = $"{Port}";
        var process = Process.Start(start)!;
        return SendTime(process, now) ? process : throw new InvalidOperationException("The servers didn't start.");
    }
}
