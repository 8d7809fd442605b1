/*
 * Defines the calls to the clan service as static endpoints, each combining an HTTP method and a
 * response type with functions that build the path and, where needed, the body or query. They all
 * take a ClanRequest, whose Id means a clan, a player or a search text depending on the endpoint.
 * Actions on an existing clan share the path built by OfClan. The endpoints hold no data of a
 * particular call, so the caller must fill in the request to suit the endpoint. The records at the
 * end describe JSON content.
 */
using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Clans;

internal static class ClanEndpoints
{
    /// <summary>
    /// Uses only the game from the request and ignores Id and Body.
    /// </summary>
    public static readonly Endpoint<ClanRequest, GameClanConfig> GetGameConfig = Endpoint.Get<ClanRequest, GameClanConfig>(
        static request => $"/games/{request.Game}");

    public static readonly Endpoint<ClanRequest, ClanPlayerResponse> RetrievePlayer = Endpoint.Get<ClanRequest, ClanPlayerResponse>(
        static request => $"/games/{request.Game}/players/{request.Id}");

    /// <summary>
    /// Shares its path with RetrievePlayer and differs by the HTTP method. Id is the player's here,
    /// not a clan's.
    /// </summary>
    public static readonly Endpoint<ClanRequest, ClanResponse> UpsertPlayer = Endpoint.Put<ClanRequest, ClanResponse>(
        static request => $"/games/{request.Game}/players/{request.Id}",
        static request => request.Body);

    /// <summary>
    /// The path ends before any clan ID, so Id is ignored and the new clan is described by Body
    /// alone. UpdateClan, in contrast, finds the clan by Id.
    /// </summary>
    public static readonly Endpoint<ClanRequest, ClanResponse> CreateClan = Endpoint.Post<ClanRequest, ClanResponse>(
        static request => $"/games/{request.Game}/clans",
        static request => request.Body);

    public static readonly Endpoint<ClanRequest, ClanResponse> UpdateClan = Endpoint.Put<ClanRequest, ClanResponse>(
        static request => $"/games/{request.Game}/clans/{request.Id}",
        static request => request.Body);

    public static readonly Endpoint<ClanRequest, FullClan> GetClanById = Endpoint.Get<ClanRequest, FullClan>(static request => $"/games/{request.Game}/clans/{request.Id}");

    /// <summary>
    /// Id carries the search text, which goes into the query and not the path: "wolf" is sent as
    /// term = wolf. Body is ignored.
    /// </summary>
    public static readonly Endpoint<ClanRequest, SearchClansResponse> SearchClans = Endpoint.Get<ClanRequest, SearchClansResponse>(
        static request => $"/games/{request.Game}/clans/search",
        static request => [("term", request.Id)]);

    /// <summary>
    /// For game g1 and clan c7, this posts to /games/g1/clans/c7/memberships/application. The
    /// approval and denial paths extend the same one.
    /// </summary>
    public static readonly Endpoint<ClanRequest, JoinClanResponse> JoinClan = OfClan<JoinClanResponse>("memberships/application");

    public static readonly Endpoint<ClanRequest, ClanResponse> LeaveClan = OfClan<ClanResponse>("leave");

    /// <summary>
    /// A POST like the other clan actions, not an HTTP DELETE. Id remains the clan's ID, and the
    /// path does not name the member. The same holds for promoting and demoting.
    /// </summary>
    public static readonly Endpoint<ClanRequest, ClanResponse> RemoveMember = OfClan<ClanResponse>("memberships/delete");

    public static readonly Endpoint<ClanRequest, ClanResponse> PromoteMember = OfClan<ClanResponse>("memberships/promote");

    public static readonly Endpoint<ClanRequest, ClanResponse> DemoteMember = OfClan<ClanResponse>("memberships/demote");

    public static readonly Endpoint<ClanRequest, ClanResponse> TransferOwnership = OfClan<ClanResponse>("transfer-ownership");

    public static readonly Endpoint<ClanRequest, ClanResponse> ApproveMembership = OfClan<ClanResponse>("memberships/application/approve");

    public static readonly Endpoint<ClanRequest, ClanResponse> DenyMembership = OfClan<ClanResponse>("memberships/application/deny");

    /// <summary>Belongs to another service, which does not receive the player's ID or token.</summary>
    public static readonly Endpoint<ClanRequest, ClanRecommendations> RecommendClan = Endpoint.Post<ClanRequest, ClanRecommendations>(
        static request => $"/clans/games/{request.Game}/recommend",
        static request => request.Body) with
    {
        Query = static _ => [("type", "search"), ("simulation", "false"), ("sync", "true"), ("force", "true")],
    };

    /// <summary>
    /// The path function captures the path argument and so cannot be static like the others. The
    /// path must not start with a slash, because one is already inserted before it.
    /// </summary>
    private static Endpoint<ClanRequest, TResponse> OfClan<TResponse>(string path) =>
        Endpoint.Post<ClanRequest, TResponse>(request => $"/games/{request.Game}/clans/{request.Id}/{path}", static request => request.Body);
}

/// <param name="Id">The ID of the clan or player, or the text to search for.</param>
internal sealed record ClanRequest(string Game, string Id, object? Body);

/// <summary>
/// A null PublicID is left out of the JSON. Region and Description lack that attribute, so the
/// serialiser's own settings decide how their nulls are written.
/// </summary>
internal sealed record ClanDescription(
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? PublicID,
    string Name,
    IReadOnlyDictionary<string, string> Metadata,
    string OwnerPublicID,
    bool AllowApplication,
    bool AutoJoin,
    string? Region,
    string? Description);

/// <summary>
/// Region and Description are left out when null, so the request then contains no such criterion,
/// rather than an explicit null.
/// </summary>
internal sealed record ClanRecommendationRequest(
    int ClanMaxPlayers,
    int Size,
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? Region,
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? Description);
