namespace Orvalis.Platform;

/// <summary>Audience segments: the groups of players that the player belongs to.</summary>
public interface IAudiences
{
    /// <param name="attributes">Data about the player, which determines the audiences.</param>
    Task<Result<IReadOnlyList<Audience>>> Fetch(IReadOnlyDictionary<string, object?> attributes);
}
