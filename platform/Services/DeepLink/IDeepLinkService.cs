namespace Orvalis.Platform;

/// <summary>Deep links into the game: makes links that carry parameters, and reads those of the links that the player follows.</summary>
public interface IDeepLinkService
{
    /// <summary>Raised for every link into the game that the player follows.</summary>
    event Action<DeepLink>? OnDeepLink;

    /// <summary>Raised when it is known which link brought the player to the game.</summary>
    event Action<Attribution>? OnAttribution;

    /// <summary>The link that brought the player to the game, or null as long as nobody knows.</summary>
    Attribution? Attribution { get; }

    /// <summary>What the last link for an action carried in this session, or the type's default.</summary>
    T? GetSessionParameter<T>(string actionId);

    /// <summary>Calls back with what every later link for an action carries.</summary>
    void Subscribe<T>(string actionId, Action<T> callback);

    /// <param name="domain">One of the game's domains; the first without it.</param>
    /// <param name="secondsToExpire">How long the link leads anywhere, or 0 for as long as the service likes.</param>
    Task<Result<DeepLink>> GenerateLink<T>(string actionId, T payload, string? domain = null, int secondsToExpire = 0);

    /// <summary>Records that the player installed the game because of a link, which also tells the <see cref="Attribution"/>.</summary>
    Task<Result<InstallEvent>> CreateInstallEvent(string deepLinkShortId);

    /// <summary>Who installed the game because of a link.</summary>
    Task<Result<IReadOnlyList<InstallEvent>>> FetchInstallEvents(string deepLinkShortId);
}
