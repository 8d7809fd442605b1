namespace Orvalis.Platform.Clans;

public enum JoinClanResult
{
    /// <summary>The player is a member now.</summary>
    Approved,

    /// <summary>Somebody of the clan has to agree first.</summary>
    PendingApproval,
}

/// <summary>Lets players found clans, look for them, join and run them. Call it after <see cref="ClansOptions.Initialized"/> has reported success.</summary>
public interface IClansCenter
{
    /// <summary>Whether the player is known to the clans.</summary>
    bool IsInitialized { get; }

    /// <summary>A place for the game's own choice; what is written down is up to the platform's logger.</summary>
    PlatformLogLevel LogLevel { get; set; }

    /// <summary>The player's own clans, without asking the service again; null before <see cref="IsInitialized"/>.</summary>
    ClansCache? Cache { get; }

    void CreateClan(Clan clan, Action<Clan>? success = null, Action<ClanError>? failure = null);

    void UpdateClan(Clan clan, Action? success = null, Action<ClanError>? failure = null);

    void GetClanById(string clanId, Action<Clan>? success = null, Action<ClanError>? failure = null);

    void SearchClans(ClanQuery query, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null);

    void JoinClan(string clanId, string membershipLevel, string message, Action<JoinClanResult>? success = null, Action<ClanError>? failure = null);

    /// <summary>Ends the player's membership. A clan that loses its owner so gets another one or ends.</summary>
    void LeaveClan(string clanId, Action? success = null, Action<ClanError>? failure = null);

    void PromoteMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null);

    void DemoteMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null);

    void RemoveMember(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null);

    void ApproveMembership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null);

    void DenyMembership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null);

    void TransferOwnership(string clanId, string userId, Action? success = null, Action<ClanError>? failure = null);

    void GetClanMembershipRequests(string clanId, Action<IReadOnlyList<ClanMembershipRequest>>? success = null, Action<ClanError>? failure = null);

    void GetPlayerMemberships(string playerId, Action<IReadOnlyList<ClanMembership>>? success = null, Action<ClanError>? failure = null);

    void GetPlayerMembershipRequests(string playerId, Action<IReadOnlyList<ClanMembershipRequest>>? success = null, Action<ClanError>? failure = null);

    void GetClanRecommendation(ClanRecommendationFilter filter, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null);
}
