using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Clans;

/// <summary>The endpoints of the clan service.</summary>
internal static class ClanEndpoints
{
    public static readonly Endpoint<ClanAsk, GameClanConfig> GetGameConfig = Endpoint.Get<ClanAsk, GameClanConfig>(static ask => $"/games/{ask.Game}");

    public static readonly Endpoint<ClanAsk, PlayerAnswer> RetrievePlayer = Endpoint.Get<ClanAsk, PlayerAnswer>(static ask => $"/games/{ask.Game}/players/{ask.Id}");

    public static readonly Endpoint<ClanAsk, ClanAnswer> UpsertPlayer = Endpoint.Put<ClanAsk, ClanAnswer>(static ask => $"/games/{ask.Game}/players/{ask.Id}", static ask => ask.Body);

    public static readonly Endpoint<ClanAsk, ClanAnswer> CreateClan = Endpoint.Post<ClanAsk, ClanAnswer>(static ask => $"/games/{ask.Game}/clans", static ask => ask.Body);

    public static readonly Endpoint<ClanAsk, ClanAnswer> UpdateClan = Endpoint.Put<ClanAsk, ClanAnswer>(static ask => $"/games/{ask.Game}/clans/{ask.Id}", static ask => ask.Body);

    public static readonly Endpoint<ClanAsk, FullClan> GetClanById = Endpoint.Get<ClanAsk, FullClan>(static ask => $"/games/{ask.Game}/clans/{ask.Id}");

    public static readonly Endpoint<ClanAsk, SearchAnswer> SearchClans = Endpoint.Get<ClanAsk, SearchAnswer>(
        static ask => $"/games/{ask.Game}/clans/search",
        static ask => [("term", ask.Id)]);

    public static readonly Endpoint<ClanAsk, JoinAnswer> JoinClan = OfClan<JoinAnswer>("memberships/application");

    public static readonly Endpoint<ClanAsk, ClanAnswer> LeaveClan = OfClan<ClanAnswer>("leave");

    public static readonly Endpoint<ClanAsk, ClanAnswer> RemoveMember = OfClan<ClanAnswer>("memberships/delete");

    public static readonly Endpoint<ClanAsk, ClanAnswer> PromoteMember = OfClan<ClanAnswer>("memberships/promote");

    public static readonly Endpoint<ClanAsk, ClanAnswer> DemoteMember = OfClan<ClanAnswer>("memberships/demote");

    public static readonly Endpoint<ClanAsk, ClanAnswer> TransferOwnership = OfClan<ClanAnswer>("transfer-ownership");

    public static readonly Endpoint<ClanAsk, ClanAnswer> ApproveMembership = OfClan<ClanAnswer>("memberships/application/approve");

    public static readonly Endpoint<ClanAsk, ClanAnswer> DenyMembership = OfClan<ClanAnswer>("memberships/application/deny");

    /// <summary>Another service, which is not told who asks.</summary>
    public static readonly Endpoint<ClanAsk, ClanRecommendations> RecommendClan = Endpoint.Post<ClanAsk, ClanRecommendations>(
        static ask => $"/clans/games/{ask.Game}/recommend",
        static ask => ask.Body) with
    {
        Query = static _ => [("type", "search"), ("simulation", "false"), ("sync", "true"), ("force", "true")],
    };

    private static Endpoint<ClanAsk, TAnswer> OfClan<TAnswer>(string path) => Endpoint.Post<ClanAsk, TAnswer>(ask => $"/games/{ask.Game}/clans/{ask.Id}/{path}", static ask => ask.Body);
}

/// <param name="Id">The clan or player that it is about, or what to search for.</param>
internal sealed record ClanAsk(string Game, string Id, object? Body);

internal sealed record ClanDescription(
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? PublicID,
    string Name,
    IReadOnlyDictionary<string, string> Metadata,
    string OwnerPublicID,
    bool AllowApplication,
    bool AutoJoin,
    string? Region,
    string? Description);

internal sealed record ClanRecommendationRequest(
    int ClanMaxPlayers,
    int Size,
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? Region,
    [property: JsonProperty(NullValueHandling = NullValueHandling.Ignore)] string? Description);
