using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Orvalis.Platform;

/// <summary>The link that brought the player to the game, and its payload.</summary>
/// <param name="TrackerId">The ID of the recorded install.</param>
public sealed record Attribution(string TrackerId, string Payload, DeepLink OriginatingDeepLink);

/// <summary>An install of the game that came from a link.</summary>
/// <param name="Timestamp">The Unix time in seconds.</param>
[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
public sealed record InstallEvent(
    string Id = "",
    [property: JsonProperty("originating_deeplink_short_id")] string OriginatingDeepLinkShortId = "",
    string AccountId = "",
    [property: JsonProperty("platform_project_id")] string ProjectId = "",
    [property: JsonProperty("platform_environment")] PlatformEnvironment Environment = default,
    int Timestamp = 0);
