namespace Orvalis.Platform.Clans;

public enum PrivacySettings
{
    /// <summary>Whoever applies is a member at once.</summary>
    Public,

    /// <summary>Somebody of the clan decides about applications.</summary>
    Private,
}

/// <summary>A clan. For a new one a game says what it is like; the rest comes from the service.</summary>
public sealed record Clan(string Name)
{
    public string Id { get; init; } = "";

    public PrivacySettings PrivacySettings { get; init; }

    public int MembershipCount { get; init; }

    public string OwnerID { get; init; } = "";

    public string OwnerName { get; init; } = "";

    /// <summary>The members, the owner first.</summary>
    public IReadOnlyList<ClanMember> Roster { get; init; } = [];

    /// <summary>Whatever the game wants to know of the clan.</summary>
    public IReadOnlyDictionary<string, string> Metadata { get; init; } = new Dictionary<string, string>();

    public string? Region { get; init; }

    public string? Description { get; init; }

    public int MaxMembers { get; init; }
}

/// <param name="MembershipLevel">The number that the game's rules give to the title, or 0.</param>
/// <param name="ApproverID">Who let the member in, if anybody had to.</param>
public sealed record ClanMember(int MembershipLevel, string MembershipLevelTitle, string MemberID, string MemberName, string? ApproverID, string? ApproverName);

/// <summary>A clan as it stands in a list.</summary>
public sealed record ClanSummary(
    string ClanID,
    string ClanName,
    int MembershipCount,
    string? Region,
    string? Description,
    PrivacySettings PrivacySettings,
    IReadOnlyDictionary<string, string>? Metadata,
    int MaxMembers);

/// <param name="MembershipLevel">The title of the player's level.</param>
public sealed record ClanMembership(string ClanID, string ClanName, int ClanMemberCount, IReadOnlyDictionary<string, string>? ClanMetadata, string MembershipLevel);

/// <summary>An application that nobody has decided about yet.</summary>
public sealed record ClanMembershipRequest(string ClanID, string? Message, string MemberID, string MemberName);

/// <summary>A player, or a clan of theirs.</summary>
public sealed record PlayerClanInfo(string Name, string PublicID);

public enum OrderSettings
{
    /// <summary>Those with room for more members first.</summary>
    SlotsAvailable,
}

/// <param name="Name">What to look for in the clans' names.</param>
/// <param name="Limit">How many clans to find at most; 0 leaves it to the service.</param>
/// <param name="OrderBy">The order in which the service finds them; it has no other.</param>
public sealed record ClanQuery(string Name, int Limit = 0, OrderSettings OrderBy = OrderSettings.SlotsAvailable);

/// <param name="MaxResults">How many clans to propose at most; 0 leaves it to the service.</param>
public sealed record ClanRecommendationFilter(string? Region = null, string? Description = null, int MaxResults = 0);
