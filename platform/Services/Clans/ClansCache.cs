namespace Orvalis.Platform.Clans;

/// <summary>A snapshot of the player's clans from the first sign-in after the game's start. Later changes only appear after a restart.</summary>
public sealed class ClansCache
{
    private readonly IReadOnlyList<string> _owned;
    private readonly IReadOnlyList<string> _approved;
    private readonly Dictionary<string, ClanMembership> _memberships = [];

    internal ClansCache(ClanPlayerResponse player)
    {
        Player = new PlayerClanInfo(player.Name, player.PublicID);
        _owned = [.. (player.Clans?.Owned ?? []).Select(static clan => clan.PublicID)];
        _approved = [.. (player.Clans?.Approved ?? []).Select(static clan => clan.PublicID)];
        foreach (var membership in player.CurrentMemberships)
            _memberships[membership.ClanID] = membership;
    }

    /// <summary>The player's name and ID in the clan service.</summary>
    public PlayerClanInfo Player { get; }

    public IReadOnlyList<ClanMembership> GetOwnedClans() => Find(_owned);

    public IReadOnlyList<ClanMembership> GetClans() => Find(_approved);

    public bool IsMember(string clanId) => _memberships.ContainsKey(clanId);

    public bool IsOwner(string clanId) => _owned.Contains(clanId);

    /// <summary>Returns the title of the player's level in a clan, or null if they are not a member.</summary>
    public string? GetLevel(string clanId) => _memberships.GetValueOrDefault(clanId)?.MembershipLevel;

    private List<ClanMembership> Find(IEnumerable<string> clans) => [.. clans.Select(id => _memberships.GetValueOrDefault(id)).OfType<ClanMembership>()];
}
