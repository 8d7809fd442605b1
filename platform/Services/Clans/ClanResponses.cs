using Newtonsoft.Json;

namespace Orvalis.Platform.Clans;

/// <summary>The common part of all responses about clans: whether the request succeeded, and if not, why.</summary>
internal record ClanResponse
{
    public bool Success { get; init; }

    public string? Reason { get; init; }
}

/// <summary>The parts of the game's clan rules that the client needs.</summary>
internal sealed record GameClanConfig : ClanResponse
{
    public int MaxMembers { get; init; }

    /// <summary>Maps the title of each membership level to its number.</summary>
    public IReadOnlyDictionary<string, int?> MembershipLevels { get; init; } = new Dictionary<string, int?>();
}

internal sealed record JoinClanResponse(bool Approved) : ClanResponse;

internal sealed record SearchClansResponse(IReadOnlyList<ListedClan>? Clans) : ClanResponse;

/// <summary>The response of the recommendation service, which reports errors in a different format from the clan service.</summary>
internal sealed record ClanRecommendations : ClanResponse
{
    public ClanRecommendations() => Success = true;

    public IReadOnlyList<RecommendedClan> Clans { get; init; } = [];

    public string? Description { init => Reason = value; }
}

/// <summary>The ID and the name of a player or a clan.</summary>
internal sealed record Named(string PublicID = "", string Name = "");

internal record ListedClan : ClanResponse
{
    public string PublicID { get; init; } = "";

    public string Name { get; init; } = "";

    public IReadOnlyDictionary<string, string>? Metadata { get; init; }

    public int MembershipCount { get; init; }

    public bool AllowApplication { get; init; }

    public bool AutoJoin { get; init; }

    [JsonIgnore]
    public PrivacySettings PrivacySettings => AllowApplication && AutoJoin ? PrivacySettings.Public : PrivacySettings.Private;

    public ClanSummary Summarize(GameClanConfig game, string? region = "", string? description = "") =>
        new(PublicID, Name, MembershipCount, region, description, PrivacySettings, Metadata, game.MaxMembers);
}

internal sealed record RecommendedClan(OptionalField? Region, OptionalField? Description) : ListedClan
{
    public ClanSummary Summarize(GameClanConfig game) => Summarize(game, Region?.Value, Description?.Value);
}

internal sealed record OptionalField(bool Valid, string? String)
{
    public string? Value => Valid ? String : null;
}

internal sealed record FullClan(
    Named? Owner,
    IReadOnlyList<RosterMembership>? Roster,
    ClanMemberships? Memberships,
    string? Region,
    string? Description) : ListedClan
{
    public Clan ToClan(GameClanConfig game) => new(Name)
    {
        Id = PublicID,
        PrivacySettings = PrivacySettings,
        MembershipCount = MembershipCount,
        OwnerID = Owner?.PublicID ?? "",
        OwnerName = Owner?.Name ?? "",
        Roster = [new ClanMember(0, "Owner", Owner?.PublicID ?? "", Owner?.Name ?? "", null, null), .. (Roster ?? []).Select(member => member.ToMember(game))],
        Metadata = Metadata ?? new Dictionary<string, string>(),
        Region = Region,
        Description = Description,
        MaxMembers = game.MaxMembers,
    };
}

internal sealed record ClanMemberships(IReadOnlyList<RosterMembership>? PendingApplications);

internal sealed record RosterMembership(RosterPlayer Player, string? Message, string? PublicID, string Level = "")
{
    public ClanMember ToMember(GameClanConfig game) =>
        new(game.MembershipLevels.GetValueOrDefault(Level) ?? 0, Level, Player.PublicID, Player.Name, Player.Approver?.PublicID, Player.Approver?.Name);
}

internal sealed record RosterPlayer(Named? Approver, string PublicID = "", string Name = "");

internal sealed record ClanPlayerResponse(PlayerClans? Clans, IReadOnlyList<Membership>? Memberships, string PublicID = "", string Name = "") : ClanResponse
{
    /// <summary>
    /// The player's memberships, including clans that they own. Excludes pending and denied applications, and clans that have banned the
    /// player.
    /// </summary>
    [JsonIgnore]
    public IEnumerable<ClanMembership> CurrentMemberships =>
        from membership in Memberships ?? []
        let clan = membership.Clan
        where membership is { Approved: true, Banned: false, Denied: false } || Owns(clan.PublicID)
        select new ClanMembership(clan.PublicID, clan.Name, clan.MembershipCount, clan.Metadata, membership.Level);

    public bool Owns(string clanId) => Clans?.Owned?.Any(clan => clan.PublicID == clanId) == true;

    /// <summary>Whether the player owns the clan or has any kind of membership entry for it, even a pending application.</summary>
    public bool IsIn(string clanId) => Owns(clanId) || Memberships?.Any(membership => membership.Clan.PublicID == clanId) == true;
}

internal sealed record PlayerClans(IReadOnlyList<Named>? Owned, IReadOnlyList<Named>? Approved);

internal sealed record Membership(bool Approved, bool Denied, bool Banned, ListedClan Clan, string? Message, string Level = "");
