using Logging;

namespace Taloran.Backend;

/// <summary>Keeps players and keys from all others who use the machine, also where their folder was made for everybody to read.</summary>
internal static class OwnerOnlyPermissions
{
    private const UnixFileMode ForFiles = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    private const UnixFileMode ForFolders = ForFiles | UnixFileMode.UserExecute;

    /// <summary>Takes from others what they may do with a folder, with the players in it and with their backups.</summary>
    public static void Apply(string folder)
    {
        if (OperatingSystem.IsWindows())
            return;
        try
        {
            // Sticky bit: a folder such as /tmp is there for others, too.
            if (!File.GetUnixFileMode(folder).HasFlag(UnixFileMode.StickyBit))
                File.SetUnixFileMode(folder, ForFolders);
            foreach (var file in Directory.GetFiles(folder, "players*"))
                File.SetUnixFileMode(file, ForFiles);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.LogWarn(nameof(OwnerOnlyPermissions), $"Others on this machine may be able to read your players: {error.Message}");
        }
    }
}
