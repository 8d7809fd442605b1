/*
 * Defines the requests that DeepLinkService sends to the link service, and the records for their
 * JSON. The POST requests take a record, while the GET requests take a short ID that becomes part
 * of the path. Snake case naming derives the JSON names from the C# names, so renaming a property
 * changes what is sent or read.
 */
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.DeepLinks;

internal static class DeepLinkEndpoints
{
    public static readonly Endpoint<CreateDeepLinkRequest, DeepLinkResponse> CreateDeepLink =
        Endpoint.Post<CreateDeepLinkRequest, DeepLinkResponse>("/deeplink");

    /// <summary>
    /// Inserts the ID unescaped, so it must already be a single path segment. GetShortLinkIdFromUrl
    /// checks this for HandleLink.
    /// </summary>
    public static readonly Endpoint<string, DeepLinkResponse> GetDeepLink = Endpoint.Get<string, DeepLinkResponse>(static shortId => $"/deeplink/{shortId}");

    public static readonly Endpoint<CreateInstallEventRequest, InstallResponse> CreateInstallEvent =
        Endpoint.Post<CreateInstallEventRequest, InstallResponse>("/install");

    /// <summary>
    /// Escapes the ID because FetchInstallEvents only checks that it is not empty: a/b becomes
    /// a%2Fb and stays one segment.
    /// </summary>
    public static readonly Endpoint<string, InstallsResponse> ListInstalls = Endpoint.Get<string, InstallsResponse>(static shortId => $"/installs/{Uri.EscapeDataString(shortId)}");
}

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record CreateDeepLinkRequest(
    string Domain,
    string PlatformProjectId,
    string PlatformEnvironment,
    string PlayerAccountId,
    string ActionId,
    [property: JsonIgnore] object? Content,
    int SecondsToExpire)
{
    // JSON inside a string. Uses the default settings, as DeepLink.Payload does when it parses the string.
    public string Payload => JsonConvert.SerializeObject(Content);
}

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record DeepLinkResponse(DeepLink? DeepLink);

/// <summary>
/// The lower-case l in Deeplink matters: it gives originating_deeplink_short_id, while DeepLink
/// would give originating_deep_link_short_id.
/// </summary>
[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record CreateInstallEventRequest(
    string OriginatingDeeplinkShortId,
    string DeviceId,
    string PlatformProjectId,
    string PlatformEnvironment,
    string AccountId);

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record InstallResponse(InstallEvent? InstallEvent, DeepLink? OriginatingDeeplink);

internal sealed record InstallsResponse(IReadOnlyList<InstallEvent>? Installs);
