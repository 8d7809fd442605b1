/*
 * Describes the HTTP requests for clans as static data: each route combines a method with
 * functions that build the path, query and body from a ClanAsk. Nothing is sent here. Routes that
 * act on one clan share OfClan, while the others spell out their paths. The records at the end are
 * request bodies for creating or updating a clan and for asking for recommendations.
 */
using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Clans;

/// <summary>What the clan service answers about the clans and players of one game.</summary>
internal static class ClanRoutes
{
    public static readonly Route<ClanAsk, GameClanConfig> GetGameConfig = Route.Get<ClanAsk, GameClanConfig>(static ask => $"/games/{ask.Game}");

    /// <summary>
    /// Here Id is a player's ID, whereas the routes under "clans/" put a clan's ID in the same
    /// property.
    /// </summary>
    public static readonly Route<ClanAsk, PlayerAnswer> RetrievePlayer = Route.Get<ClanAsk, PlayerAnswer>(static ask => $"/games/{ask.Game}/players/{ask.Id}");

    public static readonly Route<ClanAsk, ClanAnswer> UpsertPlayer = Route.Put<ClanAsk, ClanAnswer>(static ask => $"/games/{ask.Game}/players/{ask.Id}", static ask => ask.Body);

    /// <summary>
    /// The path has no clan ID, because the new clan's ID travels in the body.
    /// </summary>
    public static readonly Route<ClanAsk, ClanAnswer> CreateClan = Route.Post<ClanAsk, ClanAnswer>(static ask => $"/games/{ask.Game}/clans", static ask => ask.Body);

    public static readonly Route<ClanAsk, ClanAnswer> UpdateClan = Route.Put<ClanAsk, ClanAnswer>(static ask => $"/games/{ask.Game}/clans/{ask.Id}", static ask => ask.Body);

    public static readonly Route<ClanAsk, FullClan> GetClanById = Route.Get<ClanAsk, FullClan>(static ask => $"/games/{ask.Game}/clans/{ask.Id}");

    /// <summary>
    /// The search text is carried in Id and sent as the query parameter "term", not as part of the
    /// path.
    /// </summary>
    public static readonly Route<ClanAsk, SearchAnswer> SearchClans = Route.Get<ClanAsk, SearchAnswer>(
        static ask => $"/games/{ask.Game}/clans/search",
        static ask => [("term", ask.Id)]);

    /// <summary>
    /// For game "g1" and clan "c1", this posts to "/games/g1/clans/c1/memberships/application".
    /// </summary>
    public static readonly Route<ClanAsk, JoinAnswer> JoinClan = OfClan<JoinAnswer>("memberships/application");

    public static readonly Route<ClanAsk, ClanAnswer> LeaveClan = OfClan<ClanAnswer>("leave");

    public static readonly Route<ClanAsk, ClanAnswer> RemoveMember = OfClan<ClanAnswer>("memberships/delete");

    public static readonly Route<ClanAsk, ClanAnswer> PromoteMember = OfClan<ClanAnswer>("memberships/promote");

    public static readonly Route<ClanAsk, ClanAnswer> DemoteMember = OfClan<ClanAnswer>("memberships/demote");

    public static readonly Route<ClanAsk, ClanAnswer> TransferOwnership = OfClan<ClanAnswer>("transfer-ownership");

    public static readonly Route<ClanAsk, ClanAnswer> ApproveMembership = OfClan<ClanAnswer>("memberships/application/approve");

    public static readonly Route<ClanAsk, ClanAnswer> DenyMembership = OfClan<ClanAnswer>("memberships/application/deny");

    /// <summary>Another service, which is not told who asks.</summary>
    public static readonly Route<ClanAsk, ClanRecommendations> RecommendClan = Route.Post<ClanAsk, ClanRecommendations>(
        static ask => $"/clans/games/{ask.Game}/recommend",
        static ask => ask.Body) with
    {
        Query = static _ => [("type", "search"), ("simulation", "false"), ("sync", "true"), ("force", "true")],
    };

    /// <summary>
    /// The path function captures the path parameter, so it cannot be static like the others. The
    /// path must not start with a slash, because one is already added before it.
    /// </summary>
    private static Route<ClanAsk, TAnswer> OfClan<TAnswer>(string path) => Route.Post<ClanAsk, TAnswer>(ask => $"/games/{ask.Game}/clans/{ask.Id}/{path}", static ask => ask.Body);
}

/// <param name="Id">The clan or player that it is about, or what to search for.</param>
internal sealed record ClanAsk(string Game, string Id, object? Body);

/// <summary>
/// A null PublicID is left out of the JSON: ClansCenter sets it when it creates a clan, but not for
/// an update, where the path names the clan. Region and Description lack that attribute.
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
/// Region and Description are left out of the JSON when they are null, so a filter that the game
/// did not set is not sent as a null value.
/// </summary>
internal sealed record ClanRecommendationRequest(
    int ClanMaxPlayers,
    int Size,
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? Region,
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? Description);
