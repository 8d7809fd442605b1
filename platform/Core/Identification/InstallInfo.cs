using Newtonsoft.Json;

namespace Orvalis.Platform;

/// <summary>One installation of the game on a device.</summary>
public sealed record InstallInfo
{
    [JsonProperty("platformVersion")]
    public string PlatformVersion { get; init; } = "";

    [JsonProperty("gameVersion")]
    public string GameVersion { get; init; } = "";

    [JsonProperty("gameBuildNumber")]
    public string GameBuildNumber { get; init; } = "";

    [JsonProperty("gameInstallId")]
    public string GameInstallId { get; init; } = "";

    [JsonProperty("gameInstallTimestamp")]
    public long GameInstallTimestamp { get; init; }

    [JsonIgnore]
    public DateTime GameInstallDate => DateTime.UnixEpoch.AddSeconds(GameInstallTimestamp);
}
