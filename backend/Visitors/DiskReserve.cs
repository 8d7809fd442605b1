using Logging;

namespace Taloran.Backend.Visitors;

/// <summary>
/// Reserved disk space: the last room is for those who play already. Strangers can leave so much within weeks that the disk
/// is full, and then nothing could be saved for anybody.
/// </summary>
/// <param name="folder">Where players are kept.</param>
/// <param name="least">How many bytes are reserved.</param>
internal sealed class DiskReserve(string folder, long least)
{
    private bool _isNeeded;

    /// <summary>Whether there is room for something new.</summary>
    public bool HasRoom()
    {
        var isNeeded = IsNeeded();
        if (isNeeded && !_isNeeded)
            Logger.LogError(nameof(DiskReserve), $"Less than {least / 1_000_000} MB are free in {folder}. Nobody new can begin to play until there is more room.");
        _isNeeded = isNeeded;
        return !isNeeded;
    }

    private bool IsNeeded()
    {
        try
        {
            var disk = new DriveInfo(Path.GetFullPath(folder));
            // Some network drives do not tell their size.
            return disk.TotalSize > 0 && disk.AvailableFreeSpace < least;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException)
        {
            return false;
        }
    }
}
