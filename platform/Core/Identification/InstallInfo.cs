using Newtonsoft.Json;

namespace Orvalis.Platform;

/// <summary>One installation of the game on a device.</summary>
public sealed record InstallInfo
{
    /// <summary>The current player. Left out of JSON because it would reveal the player's token.</summary>
    [JsonIgnore]
    public IPlatformPlayer? Player { get; init; }

    public string PlatformVersion { get; init; } = "";

    public string GameVersion { get; init; } = "";

    public string GameBuildNumber { get; init; } = "";

    public string GameInstallId { get; init; } = "";

    public long GameInstallTimestamp { get; init; }

    [JsonIgnore]
    public DateTime GameInstallDate => DateTime.UnixEpoch.AddSeconds(GameInstallTimestamp);
}
