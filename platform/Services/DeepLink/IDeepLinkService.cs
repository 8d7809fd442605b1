namespace Orvalis.Platform;

/// <summary>Creates links that open the game with parameters, and reads the parameters of links that the player follows.</summary>
public interface IDeepLinkService
{
    /// <summary>Raised for each link into the game that the player follows.</summary>
    event Action<DeepLink>? OnDeepLink;

    /// <summary>Raised when it is known which link brought the player to the game.</summary>
    event Action<Attribution>? OnAttribution;

    /// <summary>The link that brought the player to the game, or null while it is unknown.</summary>
    Attribution? Attribution { get; }

    /// <summary>Returns the payload of the last link for the given action in this session, or the type's default.</summary>
    T? GetSessionParameter<T>(string actionId);

    /// <summary>Calls back with the payload of each later link for the given action.</summary>
    void Subscribe<T>(string actionId, Action<T> callback);

    /// <param name="domain">One of the game's domains. By default, this is the first.</param>
    /// <param name="secondsToExpire">How long the link stays valid, or 0 if the service decides.</param>
    Task<Result<DeepLink>> GenerateLink<T>(string actionId, T payload, string? domain = null, int secondsToExpire = 0);

    /// <summary>
    /// Records that the player installed the game from a link. If the service knows the link, this also sets the
    /// <see cref="Attribution"/>.
    /// </summary>
    Task<Result<InstallEvent>> CreateInstallEvent(string deepLinkShortId);

    /// <summary>Returns the installs that came from the given link.</summary>
    Task<Result<IReadOnlyList<InstallEvent>>> FetchInstallEvents(string deepLinkShortId);
}
