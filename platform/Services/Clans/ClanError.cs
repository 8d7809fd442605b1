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

/// <summary>Says why something about clans went wrong.</summary>
public sealed record ClanError(ClanErrorType Error, string Reason)
{
    public override string ToString() => $"{Error}: {Reason}";
}
