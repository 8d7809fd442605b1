/*
 * Defines the analytics events for clan operations and sends them. Each static instance fixes an
 * event's name and the keys that its report contains, and Send combines these with the values of
 * one operation and its outcome. Callers pass the ClanError of a failed operation, or null if it
 * succeeded.
 */
namespace Orvalis.Platform.Clans;

/// <summary>An analytics event about clans. Keys without a value are sent with an empty string.</summary>
internal sealed record ClanEvent(string Name, params string[] Keys)
{
    public static readonly ClanEvent PlayerSync = new("PlayerSync", "playerId", "clanIds", "clanNames");
    public static readonly ClanEvent ClanCreated = new("ClanCreated", "clanId", "clanName", "ownerId", "privacySettings");
    public static readonly ClanEvent ClanUpdated = new("ClanUpdated", "clanId", "clanName", "ownerId", "privacySettings");
    public static readonly ClanEvent MembershipRequested = new("MembershipRequested", "clanId", "clanName", "playerId", "membershipLevel", "message");
    public static readonly ClanEvent MemberLeftClan = new("MemberLeftClan", "clanId", "clanName", "playerId");
    public static readonly ClanEvent MemberPromoted = new("MemberPromoted", "clanId", "clanName", "playerId", "requesterId", "currentLevel", "previousLevel");
    public static readonly ClanEvent MemberDemoted = new("MemberDemoted", "clanId", "clanName", "playerId", "requesterId", "currentLevel", "previousLevel");
    public static readonly ClanEvent MemberRemoved = new("MemberRemoved", "clanId", "clanName", "playerId", "requesterId");
    public static readonly ClanEvent MembershipApproved = new("MembershipApproved", "clanId", "clanName", "playerId", "requesterId");
    public static readonly ClanEvent MembershipDenied = new("MembershipDenied", "clanId", "clanName", "playerId", "requesterId");
    public static readonly ClanEvent ClanOwnershipTransferred = new("ClanOwnershipTransferred", "clanId", "clanName", "currentOwnerId", "previousOwnerId");

    /// <summary>
    /// A key in values that is missing from Keys is still sent, and if a key occurs twice, the last
    /// value wins.
    /// </summary>
    public void Send(OrvalisPlatform platform, ClanError? error, params (string Key, string? Value)[] values)
    {
        var parameters = new Dictionary<string, string> { ["tenantId"] = platform.Identification.TenantId, ["placement"] = "" };
        // Fills in the declared keys first, so that the values below can overwrite them.
        // LeaveClan, for example, passes no clanName, which therefore arrives as an empty string.
        foreach (var key in Keys)
            parameters[key] = "";
        foreach (var (key, value) in values)
            parameters[key] = value ?? "";
        // Unlike the declared keys, this one is absent on success.
        if (error != null)
            parameters["error"] = $"Error {error}";
        // PlayerSync becomes "Clans:PlayerSyncSucceeded" without an error and
        // "Clans:PlayerSyncFailed" with one.
        platform.Analytics.Report($"Clans:{Name}{(error == null ? "Succeeded" : "Failed")}", parameters);
    }
}
