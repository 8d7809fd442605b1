using Engine.Loop;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Clans;

internal sealed class ClansCenter : IClansCenter
{
    private const int UsualRecommendations = 20;

    private readonly OrvalisPlatform _platform;
    private readonly ServiceClient _clans;
    private readonly ServiceClient _recommendations;
    private GameClanConfig _game = new();

    public ClansCenter(OrvalisPlatform platform, ClansOptions options)
    {
        _platform = platform;
        _clans = new ServiceClient(platform.NetworkClient, PlatformServiceHosts.ClansHost);
        _recommendations = new ServiceClient(platform.NetworkClient, PlatformServiceHosts.ClanRecommendationHost);
        Initialize(options).Detach();
    }

    public bool IsInitialized => Cache != null;

    public PlatformLogLevel LogLevel { get; set; }

    public ClansCache? Cache { get; private set; }

    private string Player => _platform.Identification.Player.AccountId;

    public void CreateClan(Clan clan, Action<Clan>? success = null, Action<ClanError>? failure = null)
    {
        var id = $"{Guid.NewGuid()}";
        Run(Ask(_clans, ClanEndpoints.CreateClan, body: Describe(clan, id)), Report, _ => success?.Invoke(clan with { Id = id, OwnerID = Player, MaxMembers = _game.MaxMembers }), failure);

        void Report(ClanAnswer? answer, ClanError? error) => ClanEvent.ClanCreated.Send(
            _platform, error, ("clanId", error == null ? id : null), ("clanName", clan.Name), ("ownerId", Player), ("privacySettings", $"{clan.PrivacySettings}"));
    }

    public void UpdateClan(Clan clan, Action? success = null, Action<ClanError>? failure = null) => Run(
        AskClan(ClanEndpoints.UpdateClan, clan.Id, Describe(clan)),
        (_, error) => ClanEvent.ClanUpdated.Send(_platform, error, ("clanId", clan.Id), ("clanName", clan.Name), ("ownerId", clan.OwnerID), ("privacySettings", $"{clan.PrivacySettings}")),
        _ => success?.Invoke(),
        failure);

    public void GetClanById(string clanId, Action<Clan>? success = null, Action<ClanError>? failure = null) =>
        Run(AskClan(ClanEndpoints.GetClanById, clanId), null, found => success?.Invoke(found.ToClan(_game)), failure);

    public void SearchClans(ClanQuery query, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null) =>
        Run(Ask(_clans, ClanEndpoints.SearchClans, query.Name), null, found => success?.Invoke([.. (found.Clans ?? []).Take(query.Limit > 0 ? query.Limit : int.MaxValue).Select(clan => clan.Summarize(_game))]), failure);

    public void JoinClan(string clanId, string membershipLevel, string message, Action<JoinClanResult>? success = null, Action<ClanError>? failure = null) => Run(
        AskClan(ClanEndpoints.JoinClan, clanId, new { level = membershipLevel, playerPublicID = Player, message }),
        (_, error) => ClanEvent.MembershipRequested.Send(_platform, error, ("clanId", clanId), ("playerId", Player), ("membershipLevel", membershipLevel), ("message", message)),
        answer => success?.Invoke(answer.Approved ? JoinClanResult.Approved : JoinClanResult.PendingApproval),
        failure);

    public void LeaveClan(string clanId, Action? success = null, Action<ClanError>? failure = null)
    {
        Run(Leave(), Report, _ => success?.Invoke(), failure);

        async Task<bool> Leave()
        {
            CheckId(clanId);
            var player = await Ask(_clans, ClanEndpoints.RetrievePlayer, Player);
            var isOwner = player.Owns(clanId);
            try
            {
                await (isOwner ? Ask(_clans, ClanEndpoints.LeaveClan, clanId) : Ask(_clans, ClanEndpoints.RemoveMember, clanId, ByPlayer(Player)));
            }
            catch (ClanException) when (player.IsIn(clanId))
            {
                // When the answer to the first try gets lost, the next one finds nobody who could leave.
                if ((await Ask(_clans, ClanEndpoints.RetrievePlayer, Player)).IsIn(clanId))
                    throw;
            }
            return isOwner;
        }

        void Report(bool wasOwner, ClanError? error)
        {
            ClanEvent.MemberLeftClan.Send(_platform, error, ("clanId", clanId), ("playerId", Player));
            if (wasOwner)
                ClanEvent.ClanOwnershipTransferred.Send(_platform, null, ("clanId", clanId), ("previousOwnerId", Player));
        }
    }

    public void PromoteMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        Change(ClanEndpoints.PromoteMember, ClanEvent.MemberPromoted, clanId, userId, success, failure);

    public void DemoteMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        Change(ClanEndpoints.DemoteMember, ClanEvent.MemberDemoted, clanId, userId, success, failure);

    public void RemoveMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        Change(ClanEndpoints.RemoveMember, ClanEvent.MemberRemoved, clanId, userId, success, failure);

    public void ApproveMembership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        Change(ClanEndpoints.ApproveMembership, ClanEvent.MembershipApproved, clanId, userId, success, failure);

    public void DenyMembership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        Change(ClanEndpoints.DenyMembership, ClanEvent.MembershipDenied, clanId, userId, success, failure);

    public void TransferOwnership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) => Run(
        AskClan(ClanEndpoints.TransferOwnership, clanId, new { playerPublicID = userId }),
        (_, error) => ClanEvent.ClanOwnershipTransferred.Send(_platform, error, ("clanId", clanId), ("currentOwnerId", userId), ("previousOwnerId", Player)),
        _ => success?.Invoke(),
        failure);

    public void GetClanMembershipRequests(string clanId, Action<IReadOnlyList<ClanMembershipRequest>>? success = null, Action<ClanError>? failure = null) => Run(
        AskClan(ClanEndpoints.GetClanById, clanId),
        null,
        found => success?.Invoke([
            .. (found.Memberships?.PendingApplications ?? []).Select(ask => new ClanMembershipRequest(ask.PublicID ?? clanId, ask.Message, ask.Player.PublicID, ask.Player.Name)),
        ]),
        failure);

    public void GetPlayerMemberships(string playerId, Action<IReadOnlyList<ClanMembership>>? success = null, Action<ClanError>? failure = null) => Run(
        Ask(_clans, ClanEndpoints.RetrievePlayer, playerId),
        null,
        player => success?.Invoke([.. player.CurrentMemberships]),
        failure);

    public void GetPlayerMembershipRequests(string playerId, Action<IReadOnlyList<ClanMembershipRequest>>? success = null, Action<ClanError>? failure = null) => Run(
        Ask(_clans, ClanEndpoints.RetrievePlayer, playerId),
        null,
        player => success?.Invoke([
            .. from membership in player.Memberships ?? []
               where membership is { Approved: false, Banned: false, Denied: false }
               select new ClanMembershipRequest(membership.Clan.PublicID, membership.Message, player.PublicID, player.Name),
        ]),
        failure);

    public void GetClanRecommendation(ClanRecommendationFilter filter, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null)
    {
        var ask = new ClanRecommendationRequest(
            _game.MaxMembers,
            filter.MaxResults > 0 ? filter.MaxResults : UsualRecommendations,
            string.IsNullOrEmpty(filter.Region) ? null : filter.Region,
            string.IsNullOrEmpty(filter.Description) ? null : filter.Description);
        Run(Ask(_recommendations, ClanEndpoints.RecommendClan, body: ask), null, found => success?.Invoke([.. found.Clans.Select(clan => clan.Summarize(_game))]), failure);
    }

    private static void CheckId(string clanId)
    {
        if (string.IsNullOrEmpty(clanId))
            throw new ClanException(ClanErrorType.Forbidden, "Clan has invalid identifier");
    }

    /// <summary>Waits for an answer, tells analytics how it went, and then the game.</summary>
    private static async Task Settle<T>(Task<T> asked, Action<T?, ClanError?>? report, Action<T> success, Action<ClanError>? failure)
    {
        T answer;
        try
        {
            answer = await asked;
        }
        catch (ClanException refusal)
        {
            report.Raise(default, refusal.Error);
            failure?.Invoke(refusal.Error);
            return;
        }
        report.Raise(answer, null);
        success(answer);
    }

    private static void Run<T>(Task<T> asked, Action<T?, ClanError?>? report, Action<T> success, Action<ClanError>? failure) => Settle(asked, report, success, failure).Detach();

    private async Task<TAnswer> Ask<TAnswer>(ServiceClient service, Endpoint<ClanAsk, TAnswer> endpoint, string id = "", object? body = null) where TAnswer : ClanAnswer
    {
        var response = await service.Send(endpoint, new ClanAsk(_platform.Identification.TenantId, id, body));
        return response is { Error: null, Data: { Success: true } answer } ? answer : throw ClanException.From(response);
    }

    private async Task<TAnswer> AskClan<TAnswer>(Endpoint<ClanAsk, TAnswer> endpoint, string clanId, object? body = null) where TAnswer : ClanAnswer
    {
        CheckId(clanId);
        return await Ask(_clans, endpoint, clanId, body);
    }

    /// <summary>Lets the player decide about somebody in a clan.</summary>
    private void Change(Endpoint<ClanAsk, ClanAnswer> endpoint, ClanEvent change, string clanId, string userId, Action? success, Action<ClanError>? failure) => Run(
        AskClan(endpoint, clanId, ByPlayer(userId)),
        (_, error) => change.Send(_platform, error, ("clanId", clanId), ("playerId", userId), ("requesterId", Player)),
        _ => success?.Invoke(),
        failure);

    private object ByPlayer(string userId) => new { playerPublicID = userId, requestorPublicID = Player };

    private ClanDescription Describe(Clan clan, string? newId = null) =>
        new(newId, clan.Name, clan.Metadata, Player, AllowApplication: true, clan.PrivacySettings == PrivacySettings.Public, clan.Region, clan.Description);

    private async Task Initialize(ClansOptions options)
    {
        await _platform.Account.SignedIn;
        await Settle(Register(), Report, Welcome, error => _platform.Tell(options.Initialized, null, Explain(error)));

        async Task<PlayerAnswer> Register()
        {
            _game = await Ask(_clans, ClanEndpoints.GetGameConfig);
            // No check needed: the next answer shows whether the player is known.
            await _clans.Send(ClanEndpoints.UpsertPlayer, new ClanAsk(_platform.Identification.TenantId, Player, new { name = Player, metadata = new Dictionary<string, string>() }));
            return await Ask(_clans, ClanEndpoints.RetrievePlayer, Player);
        }

        void Report(PlayerAnswer? player, ClanError? error)
        {
            var clans = (player?.Clans?.Approved ?? []).Concat(player?.Clans?.Owned ?? []).DistinctBy(static clan => clan.PublicID).ToList();
            ClanEvent.PlayerSync.Send(
                _platform, error, ("playerId", Player), ("clanIds", string.Join(',', clans.Select(static clan => clan.PublicID))), ("clanNames", string.Join(',', clans.Select(static clan => clan.Name))));
        }

        void Welcome(PlayerAnswer player)
        {
            Cache = new ClansCache(player);
            _platform.Logger.LogInfo("Clans service was successfully initialized");
            _platform.Tell(options.Initialized, this, null);
        }

        ClanError Explain(ClanError error)
        {
            _platform.Logger.LogError($"Failed to initialize the Clans service because the clans service could not create/retrieve player: {error}");
            return error with { Reason = $"failed initializing clans from backend service. Please, check your internet connection, required for initializing Clans: {error.Reason}" };
        }
    }
}
