using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.DeepLinks;

/// <summary>The endpoints of the link service.</summary>
internal static class DeepLinkEndpoints
{
    public static readonly Endpoint<CreateDeepLinkRequest, DeepLinkAnswer> CreateDeepLink = Endpoint.Post<CreateDeepLinkRequest, DeepLinkAnswer>("/deeplink");

    public static readonly Endpoint<string, DeepLinkAnswer> GetDeepLink = Endpoint.Get<string, DeepLinkAnswer>(static shortId => $"/deeplink/{shortId}");

    public static readonly Endpoint<CreateInstallEventRequest, InstallAnswer> CreateInstallEvent = Endpoint.Post<CreateInstallEventRequest, InstallAnswer>("/install");

    public static readonly Endpoint<string, InstallsAnswer> ListInstalls = Endpoint.Get<string, InstallsAnswer>(static shortId => $"/installs/{Uri.EscapeDataString(shortId)}");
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
    // The game's own: its names stay as they are, as does what is null.
    public string Payload => JsonConvert.SerializeObject(Content);
}

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record DeepLinkAnswer(DeepLink? DeepLink);

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record CreateInstallEventRequest(string OriginatingDeeplinkShortId, string DeviceId, string PlatformProjectId, string PlatformEnvironment, string AccountId);

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record InstallAnswer(InstallEvent? InstallEvent, DeepLink? OriginatingDeeplink);

internal sealed record InstallsAnswer(IReadOnlyList<InstallEvent>? Installs);
