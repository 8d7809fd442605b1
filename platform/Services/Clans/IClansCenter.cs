namespace Orvalis.Platform.Clans;

public enum JoinClanResult
{
    /// <summary>The player is now a member.</summary>
    Approved,

    /// <summary>A clan member must approve the application first.</summary>
    PendingApproval,
}

/// <summary>
/// Lets players create, find, join and manage clans. Wait until <see cref="ClansOptions.Initialized"/> has reported
/// success.
/// </summary>
public interface IClansCenter
{
    /// <summary>Whether the player has been registered with the clan service.</summary>
    bool IsInitialized { get; }

    /// <summary>Has no effect, because the platform's logger has its own level.</summary>
    PlatformLogLevel LogLevel { get; set; }

    /// <summary>The player's clans at sign-in, available without a request. Null until <see cref="IsInitialized"/> is true.</summary>
    ClansCache? Cache { get; }

    void CreateClan(Clan clan, Action<Clan>? success = null, Action<ClanError>? failure = null);

    void UpdateClan(Clan clan, Action? success = null, Action<ClanError>? failure = null);

    void GetClanById(string clanId, Action<Clan>? success = null, Action<ClanError>? failure = null);

    void SearchClans(ClanQuery query, Action<IReadOnlyList<ClanSummary>>? success = null, Action<ClanError>? failure = null);

    void JoinClan(string clanId, string membershipLevel, string message, Action<JoinClanResult>? success = null, Action<ClanError>? failure = null);

    /// <summary>
    /// Ends the player's membership. If the player owned the clan, another member becomes the owner. If there are no other members,
    /// the clan is deleted.
    /// </summary>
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
