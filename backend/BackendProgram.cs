using System.Runtime.InteropServices;
using Engine;
using Engine.Content;
using Logging;
using Taloran.Shared.Game.Data;

namespace Taloran.Backend;

/// <summary>The program that runs the game's servers.</summary>
public static class BackendProgram
{
    /// <summary>Makes the servers end by themselves when nobody plays, and listen only on this machine: so the game starts them for itself.</summary>
    public const string AloneOption = "--alone";

    // Exit code by which games know that they only have to wait for the others.
    private const int FolderTaken = 75;

    private const int LockedOnWindows = unchecked((int)0x80070020);
    private const int LockedOnLinux = 11;
    private const int LockedOnMac = 35;

    private static readonly TimeSpan IdleTimeout = TimeSpan.FromMinutes(1);

    public static async Task<int> Run(string[] options)
    {
        var alone = options.Contains(AloneOption);
        var console = Console.Error;
        LogFile? log = null;
        var stop = new TaskCompletionSource();
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, alone ? Ignore : Stop);
        using var hungUp = PosixSignalRegistration.Create(PosixSignal.SIGHUP, alone ? Ignore : Stop);
        try
        {
            var folder = BackendSettings.ReadFolder(Environment.GetEnvironmentVariable);
            using var place = TakePlace(folder);
            log = new LogFile(Path.Combine(folder, "server.log"));
            // The window that started them may close first, and its console with it.
            if (alone)
            {
                Console.SetOut(log);
                Console.SetError(log);
            }
            // Games find servers of their own by the folder: any port will do, and others may have the usual one.
            var settings = BackendSettings.Read(Environment.GetEnvironmentVariable, alone ? 0 : BackendSettings.UsualPort) with { Open = !alone };
            await using var server = await BackendServer.Start(settings, new GameData(ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly)));
            using var ports = new PortsFile(folder, server);
            Console.WriteLine($"Players connect to port {server.Port}. They need {Path.Combine(folder, Certificates.PublicFile)}.");
            while (!stop.Task.IsCompleted && !(alone && server.Idle > IdleTimeout))
                await Task.WhenAny(stop.Task, Task.Delay(alone ? IdleTimeout / 12 : Timeout.InfiniteTimeSpan));
            return 0;
        }
        // A message without a stack trace, for those who run the servers.
        catch (Exception error)
        {
            var sentence = $"The servers could not start: {error.Message.ReplaceLineEndings(" ")}";
            console.WriteLine(sentence);
            log?.WriteLine(sentence);
            return error is FolderTakenException ? FolderTaken : 1;
        }

        static void Ignore(PosixSignalContext signal) => signal.Cancel = true;

        void Stop(PosixSignalContext signal)
        {
            signal.Cancel = true;
            stop.TrySetResult();
        }
    }

    // Lock file: players belong to one process at a time, and their folder to one user.
    private static FileStream TakePlace(string folder)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(folder);
        else
            Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        var file = Path.Combine(folder, "lock");
        try
        {
            return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error.HResult is LockedOnWindows or LockedOnLinux or LockedOnMac)
        {
            throw new FolderTakenException(folder);
        }
    }

    private sealed class FolderTakenException(string folder) : IOException($"other servers already use the folder {folder}.");
}
