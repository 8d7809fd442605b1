/*
 * Describes two calls to the link service, creating a link and finding one by its short ID, and
 * the snake case JSON that they exchange.
 */
using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.DeepLinks;

/// <summary>What the link service answers.</summary>
internal static class DeepLinkRoutes
{
    public static readonly Route<CreateDeepLinkRequest, DeepLinkAnswer> Create = Route.Post<CreateDeepLinkRequest, DeepLinkAnswer>("/deeplink");

    public static readonly Route<string, DeepLinkAnswer> Find = Route.Get<string, DeepLinkAnswer>(static shortId => $"/deeplink/{shortId}");
}

/// <summary>
/// Payload is sent as the string it is given, so the caller must serialize the content first.
/// </summary>
[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record CreateDeepLinkRequest(
    string Domain,
    string PlatformProjectId,
    string PlatformEnvironment,
    string PlayerAccountId,
    string ActionId,
    string Payload,
    int SecondsToExpire);

[JsonObject(NamingStrategyType = typeof(SnakeCaseNamingStrategy))]
internal sealed record DeepLinkAnswer(DeepLink? DeepLink);
