namespace Orvalis.Platform;

/// <summary>The public profile of a player.</summary>
public sealed record PlayerProfile
{
    public string? Name { get; init; }

    public string? AccountID { get; init; }

    public string? Region { get; init; }

    public string? PictureURL { get; init; }

    public IReadOnlyDictionary<string, string>? Metadata { get; init; }
}

/// <summary>Publishes the player's own profile and reads those of others.</summary>
public interface IPlayerProfileManager
{
    /// <summary>The own profile as this device last knew it, or null.</summary>
    PlayerProfile? PlayerProfile { get; }

    Task<Result<PlayerProfile>> FetchPlayerProfile();

    /// <summary>The profiles of those accounts that have one, by account id.</summary>
    Task<Result<IReadOnlyDictionary<string, PlayerProfile>>> FetchPublicPlayerProfiles(IReadOnlyList<string> accountIds);

    /// <summary>Makes a profile the own one, here at once and for others as soon as the service has it.</summary>
    Task<Result<PlayerProfile>> PublishPlayerProfile(PlayerProfile profile);
}
