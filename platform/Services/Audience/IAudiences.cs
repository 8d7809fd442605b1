namespace Orvalis.Platform;

/// <summary>Audience segments: tells which groups of players the player belongs to.</summary>
public interface IAudiences
{
    /// <param name="attributes">What the game knows of the player.</param>
    Task<Result<IReadOnlyList<Audience>>> Fetch(IReadOnlyDictionary<string, object?> attributes);
}
