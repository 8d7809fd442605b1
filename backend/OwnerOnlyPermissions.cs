using Logging;

namespace Taloran.Backend;

/// <summary>Hides the player data from other users of this computer, except on Windows.</summary>
internal static class OwnerOnlyPermissions
{
    private const string LogTag = "OwnerOnly";
    private const UnixFileMode ForFiles = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    private const UnixFileMode ForFolders = ForFiles | UnixFileMode.UserExecute;

    /// <summary>Removes other users' permissions for a folder, and for the player database and its backups there.</summary>
    public static void Apply(string folder)
    {
        if (OperatingSystem.IsWindows())
            return;
        try
        {
            // Leaves shared folders such as /tmp (sticky bit) open because other users need them too.
            if (!File.GetUnixFileMode(folder).HasFlag(UnixFileMode.StickyBit))
                File.SetUnixFileMode(folder, ForFolders);
            foreach (var file in Directory.GetFiles(folder, "players*"))
                File.SetUnixFileMode(file, ForFiles);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.LogWarn(LogTag, $"Other users of this computer may be able to read the player data: {error.Message}");
        }
    }
}
