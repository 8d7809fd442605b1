namespace Orvalis.Platform.Clans;

public enum PrivacySettings
{
    /// <summary>Players become members as soon as they apply.</summary>
    Public,

    /// <summary>A clan member must approve each application.</summary>
    Private,
}

/// <summary>A clan. To create or change one, use <see cref="ClanBuilder"/>.</summary>
public sealed record Clan(string Name)
{
    public string Id { get; init; } = "";

    public PrivacySettings PrivacySettings { get; init; }

    public int MembershipCount { get; init; }

    public string OwnerID { get; init; } = "";

    public string OwnerName { get; init; } = "";

    /// <summary>The members, starting with the owner.</summary>
    public IReadOnlyList<ClanMember> Roster { get; init; } = [];

    /// <summary>The game's own data about the clan.</summary>
    public IReadOnlyDictionary<string, string> Metadata { get; init; } = new Dictionary<string, string>();

    public string? Region { get; init; }

    public string? Description { get; init; }

    public int MaxMembers { get; init; }
}

/// <param name="MembershipLevel">The number that the game's rules assign to the title, or 0 if there is none.</param>
/// <param name="ApproverID">The member who approved the application, if that was necessary.</param>
public sealed record ClanMember(int MembershipLevel, string MembershipLevelTitle, string MemberID, string MemberName, string? ApproverID, string? ApproverName);

/// <summary>A clan in search results or recommendations.</summary>
public sealed record ClanSummary(
    string ClanID,
    string ClanName,
    int MembershipCount,
    string? Region,
    string? Description,
    PrivacySettings PrivacySettings,
    IReadOnlyDictionary<string, string>? Metadata,
    int MaxMembers);

/// <param name="MembershipLevel">The title of the player's membership level.</param>
public sealed record ClanMembership(
    string ClanID,
    string ClanName,
    int ClanMemberCount,
    IReadOnlyDictionary<string, string>? ClanMetadata,
    string MembershipLevel);

/// <summary>A pending application.</summary>
public sealed record ClanMembershipRequest(string ClanID, string? Message, string MemberID, string MemberName);

public sealed record PlayerClanInfo(string Name, string PublicID);

public enum OrderSettings
{
    SlotsAvailable,
}

/// <param name="Name">The text to search for in the names of clans.</param>
/// <param name="Limit">The maximum number of clans, or 0 for all that the service returns.</param>
/// <param name="OrderBy">Has no effect, because there is only one order.</param>
public sealed record ClanQuery(string Name, int Limit = 0, OrderSettings OrderBy = OrderSettings.SlotsAvailable);

/// <param name="MaxResults">The maximum number of clans, or 0 for the default.</param>
public sealed record ClanRecommendationFilter(string? Region = null, string? Description = null, int MaxResults = 0);
