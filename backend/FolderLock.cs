using System.Diagnostics;
using Engine.Services;

namespace Taloran.Backend;

/// <summary>
/// Lock file: only one server at a time may use a folder. A server that a game has started for itself stops if a permanent server
/// or a different build of the game needs the folder. The game that started it then continues on the new server.
/// </summary>
internal sealed class FolderLock : IDisposable
{
    private const int LockedOnWindows = unchecked((int)0x80070020);
    private const int LockedOnLinux = 11;
    private const int LockedOnMac = 35;

    private static readonly TimeSpan RetryDelay = TimeSpan.FromMilliseconds(20);

    // How long to wait for the lock. A game also locks the folder for a moment when it checks whether a server is running.
    private static readonly TimeSpan LockTimeout = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan HandoverTimeout = TimeSpan.FromSeconds(20);

    private readonly FileStream _lock;
    private readonly string _leaseFile;

    private FolderLock(FileStream file, string leaseFile, FolderLease? lease)
    {
        (_lock, _leaseFile) = (file, leaseFile);
        if (lease != null)
            SafeFile.Write(leaseFile, $"Deleting this file stops the server that the game started here.\n{lease.Build}");
        else
            SafeFile.Delete(leaseFile);
    }

    /// <summary>Whether another server needs the folder. Only valid if this one has a lease.</summary>
    public bool IsRequestedByOthers => !File.Exists(_leaseFile);

    /// <summary>Locks a folder. Creates it if it does not exist.</summary>
    /// <param name="lease">The terms for a server that a game has started for itself, or null for a server that keeps the folder.</param>
    /// <exception cref="FolderTakenException">Another server keeps the folder.</exception>
    public static async Task<FolderLock> Acquire(string folder, FolderLease? lease)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(folder);
        else
            Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        var leaseFile = Path.Combine(folder, "lent");
        var timeout = LockTimeout;
        for (var watch = Stopwatch.StartNew(); ; await Task.Delay(RetryDelay))
        {
            if (TryOpen(Path.Combine(folder, "lock")) is { } file)
                return new FolderLock(file, leaseFile, lease);
            if (watch.Elapsed > timeout || lease is { ReplacesOtherBuilds: false })
                throw new FolderTakenException(folder);
            if (!File.Exists(leaseFile))
                continue;
            // Another game with the same build may already have replaced the server.
            if (lease != null && ReadBuild(leaseFile) == lease.Build)
                throw new FolderTakenException(folder);
            timeout = HandoverTimeout;
            try
            {
                File.Delete(leaseFile);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // On Windows, the file cannot be deleted while another process is reading it.
            }
        }
    }

    public void Dispose()
    {
        using (_lock)
            SafeFile.Delete(_leaseFile);
    }

    /// <summary>Opens the lock file exclusively. Returns null if another process has opened it.</summary>
    private static FileStream? TryOpen(string lockFile)
    {
        try
        {
            return new FileStream(lockFile, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error.HResult is LockedOnWindows or LockedOnLinux or LockedOnMac)
        {
            return null;
        }
    }

    private static string ReadBuild(string leaseFile)
    {
        try
        {
            return File.ReadLines(leaseFile).LastOrDefault("");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The lease is ending or being replaced right now.
            return "";
        }
    }
}

/// <summary>The terms for a server that a game has started for itself. It may use its folder until another server needs it.</summary>
/// <param name="Build">Identifies the program and its content.</param>
/// <param name="ReplacesOtherBuilds">Whether leased servers with a different build must make way for this one.</param>
internal sealed record FolderLease(string Build, bool ReplacesOtherBuilds);

/// <summary>Thrown if another server is using the folder and does not release it.</summary>
internal sealed class FolderTakenException(string folder) : IOException(
    $"another server is already using the folder {folder}. Stop it first, or set TALORAN_SERVER_FOLDER to a different folder.");
