using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Orvalis.Platform;

/// <summary>Says which link brought the player to the game, and what that carried.</summary>
/// <param name="TrackerId">The install that was recorded.</param>
public sealed record Attribution(string TrackerId, string Payload, DeepLink OriginatingDeepLink);

/// <summary>A game that was installed because of a link.</summary>
/// <param name="Timestamp">When, in seconds since 1970.</param>
[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
public sealed record InstallEvent(
    string Id = "",
    [property: JsonProperty("originating_deeplink_short_id")] string OriginatingDeepLinkShortId = "",
    string AccountId = "",
    [property: JsonProperty("platform_project_id")] string ProjectId = "",
    [property: JsonProperty("platform_environment")] PlatformEnvironment Environment = default,
    int Timestamp = 0);
