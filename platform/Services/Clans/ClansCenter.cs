/*
 * Runs the player's clan operations against a clan service and a separate recommendation service.
 * An operation hands its pending request to Run, which detaches Complete; that awaits the
 * response, reports to analytics where a report is given, and calls the game's success or failure
 * callback. Send throws a ClanException for unsuccessful responses, which Complete passes on as a
 * ClanError. The constructor starts Initialize, which waits for sign-in, loads the game's rules
 * into _game, registers the player and fills Cache. Other operations read _game, so they depend on
 * that having finished.
 */
using Engine.Loop;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Clans;

internal sealed class ClansCenter : IClansCenter
{
    private const int DefaultRecommendations = 20;

    private readonly OrvalisPlatform _platform;
    private readonly ServiceClient _clanService;
    private readonly ServiceClient _recommendationService;
    /// <summary>
    /// Replaced by Register. Until then MaxMembers is 0 and there are no membership levels, so
    /// converted clans would show a maximum of 0 and level 0 for their members.
    /// </summary>
    private GameClanConfig _game = new();

    /// <summary>
    /// Returns without waiting for Initialize, so the new object is usually not ready yet. The
    /// outcome arrives through the Initialized callback in the options.
    /// </summary>
    public ClansCenter(OrvalisPlatform platform, ClansOptions options)
    {
        _platform = platform;
        _clanService = new ServiceClient(platform.NetworkClient, PlatformServiceHosts.ClansHost);
        _recommendationService = new ServiceClient(platform.NetworkClient, PlatformServiceHosts.ClanRecommendationHost);
        Initialize(options).Detach();
    }

    /// <summary>
    /// Stays false if registration fails, because only OnRegistered sets Cache.
    /// </summary>
    public bool IsInitialized => Cache != null;

    public PlatformLogLevel LogLevel { get; set; }

    public ClansCache? Cache { get; private set; }

    /// <summary>
    /// Read from the platform on each use, and only meaningful after sign-in, which Initialize
    /// awaits before using it.
    /// </summary>
    private string Player => _platform.Identification.Player.AccountId;

    /// <summary>
    /// Ignores any ID in the given clan. The success callback gets a copy with the new ID, owner
    /// and member limit, built locally without fetching the clan again.
    /// </summary>
    public void CreateClan(Clan clan, Action<Clan>? success = null, Action<ClanError>? failure = null)
    {
        // Chosen before the request, so that the request body, the analytics event and the clan
        // handed to the game share one ID.
        var id = $"{Guid.NewGuid()}";
        Run(
            Send(_clanService, ClanEndpoints.CreateClan, body: CreateDescription(clan, id)),
            Report,
            _ => success?.Invoke(clan with { Id = id, OwnerID = Player, MaxMembers = _game.MaxMembers }),
            failure);

        // On failure, clanId is null and therefore sent as an empty string, since no clan is known
        // to exist under that ID.
        void Report(ClanResponse? response, ClanError? error) => ClanEvent.ClanCreated.Send(
            _platform,
            error,
            ("clanId", error == null ? id : null),
            ("clanName", clan.Name),
            ("ownerId", Player),
            ("privacySettings", $"{clan.PrivacySettings}"));
    }

    public void UpdateClan(Clan clan, Action? success = null, Action<ClanError>? failure = null) => Run(
        SendToClan(ClanEndpoints.UpdateClan, clan.Id, CreateDescription(clan)),
        (_, error) => ClanEvent.ClanUpdated.Send(
            _platform,
            error,
            ("clanId", clan.Id),
            ("clanName", clan.Name),
            ("ownerId", clan.OwnerID),
            ("privacySettings", $"{clan.PrivacySettings}")),
        _ => success?.Invoke(),
        failure);

    /// <summary>
    /// Reads pass null instead of a report, so they send no analytics event. The lambda reads _game
    /// when the response arrives, not when the request is made.
    /// </summary>
    public void GetClanById(string clanId, Action<Clan>? success = null, Action<ClanError>? failure = null) =>
        Run(SendToClan(ClanEndpoints.GetClanById, clanId), null, found => success?.Invoke(found.ToClan(_game)), failure);

    /// <summary>
    /// The limit is applied here and not sent to the service. With 8 clans found, a limit of 5
    /// keeps the first 5, while 0 or a negative limit keeps all 8.
    /// </summary>
    public void SearchClans(ClanQuery query, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null) =>
        Run(
            Send(_clanService, ClanEndpoints.SearchClans, query.Name),
            null,
            found => success?.Invoke([.. (found.Clans ?? []).Take(query.Limit > 0 ? query.Limit : int.MaxValue).Select(clan => clan.Summarize(_game))]),
            failure);

    /// <summary>
    /// Success only means that the service accepted the request. The result tells whether the
    /// player is already a member or must wait for approval.
    /// </summary>
    public void JoinClan(
        string clanId,
        string membershipLevel,
        string message,
        Action<JoinClanResult>? success = null,
        Action<ClanError>? failure = null) => Run(
        SendToClan(ClanEndpoints.JoinClan, clanId, new { level = membershipLevel, playerPublicID = Player, message }),
        (_, error) => ClanEvent.MembershipRequested.Send(
            _platform,
            error,
            ("clanId", clanId),
            ("playerId", Player),
            ("membershipLevel", membershipLevel),
            ("message", message)),
        response => success?.Invoke(response.Approved ? JoinClanResult.Approved : JoinClanResult.PendingApproval),
        failure);

    /// <summary>
    /// Looks up the player first, because an owner leaves through a different endpoint than an
    /// ordinary member, who is removed with their own ID as both player and requestor.
    /// </summary>
    public void LeaveClan(string clanId, Action? success = null, Action<ClanError>? failure = null)
    {
        Run(Leave(), Report, _ => success?.Invoke(), failure);

        async Task<bool> Leave()
        {
            CheckId(clanId);
            var player = await Send(_clanService, ClanEndpoints.RetrievePlayer, Player);
            var isOwner = player.Owns(clanId);
            // A failure counts as success if the player was in the clan before and a second lookup
            // no longer finds them there. If that lookup itself fails, its error replaces the
            // first one. IsIn also counts pending applications.
            try
            {
                await (isOwner
                    ? Send(_clanService, ClanEndpoints.LeaveClan, clanId)
                    : Send(_clanService, ClanEndpoints.RemoveMember, clanId, CreateMemberBody(Player)));
            }
            catch (ClanException) when (player.IsIn(clanId))
            {
                // The player may have left anyway: if the response is lost, the request is sent again, and the second attempt fails.
                if ((await Send(_clanService, ClanEndpoints.RetrievePlayer, Player)).IsIn(clanId))
                    throw;
            }
            return isOwner;
        }

        // Complete passes the default value of T on failure, so wasOwner is then false and no
        // transfer is reported. After an owner has left, the transfer event has an empty
        // currentOwnerId, because the new owner is not known here.
        void Report(bool wasOwner, ClanError? error)
        {
            ClanEvent.MemberLeftClan.Send(_platform, error, ("clanId", clanId), ("playerId", Player));
            if (wasOwner)
                ClanEvent.ClanOwnershipTransferred.Send(_platform, null, ("clanId", clanId), ("previousOwnerId", Player));
        }
    }

    public void PromoteMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        ChangeMember(ClanEndpoints.PromoteMember, ClanEvent.MemberPromoted, clanId, userId, success, failure);

    public void DemoteMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        ChangeMember(ClanEndpoints.DemoteMember, ClanEvent.MemberDemoted, clanId, userId, success, failure);

    public void RemoveMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        ChangeMember(ClanEndpoints.RemoveMember, ClanEvent.MemberRemoved, clanId, userId, success, failure);

    public void ApproveMembership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        ChangeMember(ClanEndpoints.ApproveMembership, ClanEvent.MembershipApproved, clanId, userId, success, failure);

    public void DenyMembership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) =>
        ChangeMember(ClanEndpoints.DenyMembership, ClanEvent.MembershipDenied, clanId, userId, success, failure);

    /// <summary>
    /// Does not use ChangeMember, because the body has no requestor and the event names the two
    /// owners instead of a player and a requester.
    /// </summary>
    public void TransferOwnership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null) => Run(
        SendToClan(ClanEndpoints.TransferOwnership, clanId, new { playerPublicID = userId }),
        (_, error) => ClanEvent.ClanOwnershipTransferred.Send(_platform, error, ("clanId", clanId), ("currentOwnerId", userId), ("previousOwnerId", Player)),
        _ => success?.Invoke(),
        failure);

    /// <summary>
    /// There is no request for applications alone, so this loads the full clan and keeps only its
    /// pending ones. A missing list gives an empty result, and an application without its own ID
    /// gets the clan's ID.
    /// </summary>
    public void GetClanMembershipRequests(
        string clanId,
        Action<IReadOnlyList<ClanMembershipRequest>>? success = null,
        Action<ClanError>? failure = null) => Run(
        SendToClan(ClanEndpoints.GetClanById, clanId),
        null,
        found => success?.Invoke([
            .. (found.Memberships?.PendingApplications ?? []).Select(application => new ClanMembershipRequest(
                application.PublicID ?? clanId,
                application.Message,
                application.Player.PublicID,
                application.Player.Name)),
        ]),
        failure);

    public void GetPlayerMemberships(string playerId, Action<IReadOnlyList<ClanMembership>>? success = null, Action<ClanError>? failure = null) => Run(
        Send(_clanService, ClanEndpoints.RetrievePlayer, playerId),
        null,
        player => success?.Invoke([.. player.CurrentMemberships]),
        failure);

    /// <summary>
    /// An entry is pending only while it is neither approved, banned nor denied. These entries are
    /// left out of GetPlayerMemberships unless the player owns the clan.
    /// </summary>
    public void GetPlayerMembershipRequests(
        string playerId,
        Action<IReadOnlyList<ClanMembershipRequest>>? success = null,
        Action<ClanError>? failure = null) => Run(
        Send(_clanService, ClanEndpoints.RetrievePlayer, playerId),
        null,
        player => success?.Invoke([
            .. from membership in player.Memberships ?? []
               where membership is { Approved: false, Banned: false, Denied: false }
               select new ClanMembershipRequest(membership.Clan.PublicID, membership.Message, player.PublicID, player.Name),
        ]),
        failure);

    /// <summary>
    /// A MaxResults of 0 or less asks for 20 clans. An empty region or description becomes null, so
    /// that it is left out of the request.
    /// </summary>
    public void GetClanRecommendation(ClanRecommendationFilter filter, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null)
    {
        var request = new ClanRecommendationRequest(
            _game.MaxMembers,
            filter.MaxResults > 0 ? filter.MaxResults : DefaultRecommendations,
            string.IsNullOrEmpty(filter.Region) ? null : filter.Region,
            string.IsNullOrEmpty(filter.Description) ? null : filter.Description);
        Run(
            Send(_recommendationService, ClanEndpoints.RecommendClan, body: request),
            null,
            found => success?.Invoke([.. found.Clans.Select(clan => clan.Summarize(_game))]),
            failure);
    }

    /// <summary>
    /// Stops a request whose path would lack the clan's ID. Only null and empty strings are
    /// rejected.
    /// </summary>
    private static void CheckId(string clanId)
    {
        if (string.IsNullOrEmpty(clanId))
            throw new ClanException(ClanErrorType.Forbidden, "Clan has invalid identifier");
    }

    /// <summary>Waits for a response and reports it to analytics and then to the game.</summary>
    private static async Task Complete<T>(Task<T> pending, Action<T?, ClanError?>? report, Action<T> success, Action<ClanError>? failure)
    {
        // Declared outside the try block so that success runs after it. An exception from the
        // game's success callback therefore never leads to a failure callback for the same
        // operation.
        T response;
        try
        {
            response = await pending;
        }
        catch (ClanException exception)
        {
            // Analytics comes before the game's callback here and on success, so the event does
            // not depend on what the callback does.
            report.Raise(default, exception.Error);
            failure?.Invoke(exception.Error);
            return;
        }
        report.Raise(response, null);
        success(response);
    }

    private static void Run<T>(Task<T> pending, Action<T?, ClanError?>? report, Action<T> success, Action<ClanError>? failure) =>
        Complete(pending, report, success, failure).Detach();

    /// <summary>
    /// Returns only data that the service marked as successful, so callers need not check Success.
    /// The ID stays empty for endpoints that concern the whole game.
    /// </summary>
    private async Task<TResponse> Send<TResponse>(
        ServiceClient service,
        Endpoint<ClanRequest, TResponse> endpoint,
        string id = "",
        object? body = null) where TResponse : ClanResponse
    {
        var response = await service.Send(endpoint, new ClanRequest(_platform.Identification.TenantId, id, body));
        // Both conditions are needed, because a response can arrive without a network error and
        // still have Success set to false. ClanRecommendations sets Success in its constructor, so
        // it passes without such a flag from the service.
        return response is { Error: null, Data: { Success: true } data } ? data : throw ClanException.From(response);
    }

    /// <summary>
    /// Being async, this puts the exception from CheckId into the returned task. An empty ID thus
    /// reaches the failure callback and analytics like a service error, instead of being thrown at
    /// the game.
    /// </summary>
    private async Task<TResponse> SendToClan<TResponse>(
        Endpoint<ClanRequest, TResponse> endpoint,
        string clanId,
        object? body = null) where TResponse : ClanResponse
    {
        CheckId(clanId);
        return await Send(_clanService, endpoint, clanId, body);
    }

    /// <summary>Changes the membership or application of another player.</summary>
    private void ChangeMember(
        Endpoint<ClanRequest, ClanResponse> endpoint,
        ClanEvent change,
        string clanId,
        string userId,
        Action? success,
        Action<ClanError>? failure) => Run(
        SendToClan(endpoint, clanId, CreateMemberBody(userId)),
        (_, error) => change.Send(_platform, error, ("clanId", clanId), ("playerId", userId), ("requesterId", Player)),
        _ => success?.Invoke(),
        failure);

    /// <summary>
    /// The anonymous type's property names become the JSON keys, so renaming them changes the
    /// request.
    /// </summary>
    private object CreateMemberBody(string userId) => new { playerPublicID = userId, requestorPublicID = Player };

    /// <summary>
    /// Names the current player as owner, whatever the clan's OwnerID says. Applications are always
    /// allowed, so the privacy setting only decides AutoJoin: Public gives true, any other value
    /// false.
    /// </summary>
    private ClanDescription CreateDescription(Clan clan, string? newId = null) =>
        new(newId, clan.Name, clan.Metadata, Player, AllowApplication: true, clan.PrivacySettings == PrivacySettings.Public, clan.Region, clan.Description);

    private async Task Initialize(ClansOptions options)
    {
        await _platform.Account.SignedIn;
        // Uses Complete directly instead of Run, because this method is already detached by the
        // constructor.
        await Complete(Register(), Report, OnRegistered, error => _platform.ReportInitialized(options.Initialized, null, AddContext(error)));

        async Task<ClanPlayerResponse> Register()
        {
            // Loaded first, and kept even if a later step fails. If this request fails, the player
            // is neither registered nor retrieved.
            _game = await Send(_clanService, ClanEndpoints.GetGameConfig);
            // The result does not matter, because the next response shows whether the service knows the player.
            await _clanService.Send(
                ClanEndpoints.UpsertPlayer,
                new ClanRequest(_platform.Identification.TenantId, Player, new { name = Player, metadata = new Dictionary<string, string>() }));
            return await Send(_clanService, ClanEndpoints.RetrievePlayer, Player);
        }

        void Report(ClanPlayerResponse? player, ClanError? error)
        {
            // Merges both lists, so that a clan in both is reported once: approved A and B with
            // owned B gives "A,B". After a failure the player is null and the lists are empty.
            var clans = (player?.Clans?.Approved ?? []).Concat(player?.Clans?.Owned ?? []).DistinctBy(static clan => clan.PublicID).ToList();
            ClanEvent.PlayerSync.Send(
                _platform,
                error,
                ("playerId", Player),
                ("clanIds", string.Join(',', clans.Select(static clan => clan.PublicID))),
                ("clanNames", string.Join(',', clans.Select(static clan => clan.Name))));
        }

        void OnRegistered(ClanPlayerResponse player)
        {
            // Must be set before ReportInitialized, so that IsInitialized is already true when the
            // game's callback runs.
            Cache = new ClansCache(player);
            _platform.Logger.LogInfo("Clans service was successfully initialized");
            _platform.ReportInitialized(options.Initialized, this, null);
        }

        // Logs the error as it came, then returns a copy with a longer reason. The error type is
        // kept, so the game can still branch on it.
        ClanError AddContext(ClanError error)
        {
            _platform.Logger.LogError($"Failed to initialize the Clans service because the clans service could not create/retrieve player: {error}");
            return error with { Reason = $"failed initializing clans from backend service. Please, check your internet connection, required for initializing Clans: {error.Reason}" };
        }
    }
}
