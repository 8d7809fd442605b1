namespace Orvalis.Platform;

public sealed record PlayerProfile
{
    public string? Name { get; init; }

    public string? AccountID { get; init; }

    public string? Region { get; init; }

    public string? PictureURL { get; init; }

    public IReadOnlyDictionary<string, string>? Metadata { get; init; }
}

/// <summary>Publishes the player's own profile, and fetches the profiles of any players.</summary>
public interface IPlayerProfileManager
{
    /// <summary>The player's own profile as this device last fetched or changed it, or null.</summary>
    PlayerProfile? PlayerProfile { get; }

    Task<Result<PlayerProfile>> FetchPlayerProfile();

    /// <summary>Returns the profiles by account ID. Leaves out accounts without a profile.</summary>
    Task<Result<IReadOnlyDictionary<string, PlayerProfile>>> FetchPublicPlayerProfiles(IReadOnlyList<string> accountIds);

    /// <summary>Changes the player's own profile on this device immediately, and then publishes it for others.</summary>
    Task<Result<PlayerProfile>> PublishPlayerProfile(PlayerProfile profile);
}
