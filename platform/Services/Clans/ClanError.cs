/*
 * Pairs an error type, which callers can branch on, with a readable reason. ToString joins the
 * two, as in "Forbidden: Clan has invalid identifier", for logs and analytics.
 */
namespace Orvalis.Platform.Clans;

public enum ClanErrorType
{
    InitializationAlreadyTriggered,
    NotInitialized,
    ServerError,
    AppNotFound,
    UserNotFound,
    InvalidInputData,
    MaxClansReached,
    ClanNotFound,
    Forbidden,
    MaxMembersReached,
    AlreadyMember,
    RequestNotFound,
    AlreadyProcessed,
    MembershipNotFound,
    MaxLevelReached,
    MinLevelReached,
}

/// <summary>The reason why a request about clans failed.</summary>
public sealed record ClanError(ClanErrorType Error, string Reason)
{
    public override string ToString() => $"{Error}: {Reason}";
}
