namespace Orvalis.Platform;

/// <summary>Makes links into the game that carry something, and tells what the links carry that the player follows.</summary>
public interface IDeepLinkService
{
    /// <summary>Raised for every link into the game that the player follows.</summary>
    event Action<DeepLink>? OnDeepLink;

    /// <summary>What the last link for an action carried in this session, or null.</summary>
    T? GetSessionParameter<T>(string actionId) where T : class;

    /// <summary>Calls back with what every later link for an action carries.</summary>
    void Subscribe<T>(string actionId, Action<T> callback) where T : class;

    /// <param name="domain">One of the game's domains; the first without it.</param>
    /// <param name="secondsToExpire">How long the link leads anywhere, or 0 for as long as the service likes.</param>
    Task<Result<DeepLink>> GenerateLink<T>(string actionId, T payload, string? domain = null, int secondsToExpire = 0);
}
