namespace Orvalis.Platform;

/// <summary>Audience segments: the groups of players that the player belongs to.</summary>
public interface IAudiences
{
    /// <param name="attributes">What the game knows about the player.</param>
    Task<Result<IReadOnlyList<Audience>>> Fetch(IReadOnlyDictionary<string, object?> attributes);
}
