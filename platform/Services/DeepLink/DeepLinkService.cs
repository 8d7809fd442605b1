/*
 * Connects links that open the game with the link service. Links arrive from the native side,
 * either as the launch link or later through the registered listener, and both go through
 * HandleLink. It extracts the short ID, fetches the link's data, remembers it by action ID and
 * raises OnDeepLink. GetSessionParameter and Subscribe parse the payload only when they need it,
 * each into its own type. The other calls create links and record or list installs, and report bad
 * arguments as failed results.
 */
using System.Diagnostics.CodeAnalysis;
using Engine.Loop;
using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.DeepLinks;

internal sealed class DeepLinkService : IDeepLinkService, IDisposable
{
    private const string Native = "com.orvalisgroup.platform.services.deeplink.DeepLinks";
    private const string NoShortId = "ShortId can't be null";

    private readonly OrvalisPlatform _platform;
    private readonly DeepLinkConfig _config;
    private readonly ServiceClient _service;
    private readonly Dictionary<string, DeepLink> _sessionLinks = [];
    /// <summary>
    /// Kept in a field because Dispose must unregister the same delegate that the constructor
    /// registered.
    /// </summary>
    private readonly Action<string> _linkListener;

    public DeepLinkService(OrvalisPlatform platform, DeepLinkConfig config)
    {
        _platform = platform;
        _config = config;
        _service = new ServiceClient(platform.NetworkClient, PlatformServiceHosts.DeepLinkHost)
        {
            IsSuccessStatus = static status => status is >= 200 and < 300,
        };
        _linkListener = link => HandleLink(link).Detach();
        platform.Host.Phone.Call(Native, "register", _linkListener);
        // Comes last because HandleLink runs synchronously up to its first await and already uses
        // the fields set above. If there is no launch link, a null or empty string fails in
        // Uri.TryCreate and is ignored.
        _linkListener(platform.Host.Phone.Call<string>(Native, "getLaunchLink"));
    }

    public event Action<DeepLink>? OnDeepLink;

    public event Action<Attribution>? OnAttribution;

    public Attribution? Attribution { get; private set; }

    public T? GetSessionParameter<T>(string actionId) =>
        _sessionLinks.GetValueOrDefault(actionId) is { } link && TryRead<T>(link, out var payload) ? payload : default;

    /// <summary>
    /// Wraps the callback in a filter: links for other actions, and payloads that cannot be read as
    /// T, are skipped without a call.
    /// </summary>
    public void Subscribe<T>(string actionId, Action<T> callback) => OnDeepLink += link =>
    {
        if (link.ActionId == actionId && TryRead<T>(link, out var payload))
            callback(payload);
    };

    public async Task<Result<DeepLink>> GenerateLink<T>(string actionId, T payload, string? domain = null, int secondsToExpire = 0)
    {
        // Only null selects the default domain. An empty string is rejected below, as is the null
        // that remains when no domains are configured.
        domain ??= _config.DefaultDomain;
        if (string.IsNullOrEmpty(domain))
            return Fail<DeepLink>("Domain can't be null");
        if (string.IsNullOrEmpty(actionId))
            return Fail<DeepLink>("ActionId can't be null");
        var identification = _platform.Identification;
        var response = await _service.Call(DeepLinkEndpoints.CreateDeepLink, new CreateDeepLinkRequest(
            domain,
            identification.GameTokenId,
            identification.Environment.ToLowercaseString(),
            identification.Player.AccountId,
            actionId,
            payload,
            Math.Max(secondsToExpire, 0)));
        // A successful status is not enough: an answer without a link also counts as a failure.
        return response.IsSuccessful && response.Value?.DeepLink is { } link
            ? Result<DeepLink>.Success(link)
            : Fail<DeepLink>($"Failed to create the deep link: {response.Exception?.Message}");
    }

    public async Task<Result<InstallEvent>> CreateInstallEvent(string deepLinkShortId)
    {
        if (string.IsNullOrEmpty(deepLinkShortId))
            return Fail<InstallEvent>(NoShortId);
        var identification = _platform.Identification;
        var response = await _service.Call(DeepLinkEndpoints.CreateInstallEvent, new CreateInstallEventRequest(
            deepLinkShortId,
            identification.DeviceId,
            identification.GameTokenId,
            identification.Environment.ToLowercaseString(),
            identification.Player.AccountId));
        if (response.Value?.InstallEvent is not { } install)
            return Fail<InstallEvent>($"Failed to record the install: {response.Exception?.Message}");
        // The originating link is optional. Without it, recording the install still succeeds, but
        // Attribution keeps its earlier value and no event is raised.
        if (response.Value.OriginatingDeeplink is { } link)
        {
            // Set before the event so that handlers which read the property see the new value.
            Attribution = new Attribution(install.Id, link.PayloadString, link);
            OnAttribution.Raise(Attribution);
        }
        return Result<InstallEvent>.Success(install);
    }

    public async Task<Result<IReadOnlyList<InstallEvent>>> FetchInstallEvents(string deepLinkShortId)
    {
        if (string.IsNullOrEmpty(deepLinkShortId))
            return Fail<IReadOnlyList<InstallEvent>>(NoShortId);
        var response = await _service.Call(DeepLinkEndpoints.ListInstalls, deepLinkShortId);
        // A successful answer without a list means no installs, not an error.
        return response.IsSuccessful
            ? Result<IReadOnlyList<InstallEvent>>.Success(response.Value?.Installs ?? [])
            : Fail<IReadOnlyList<InstallEvent>>($"Failed to list installs from deep link: {response.Exception?.Message}");
    }

    public void Dispose() => _platform.Host.Phone.Call(Native, "unregister", _linkListener);

    /// <summary>Returns the link's ID in the service, or null if it is not a valid link into the game.</summary>
    internal static string? GetShortLinkIdFromUrl(string url, DeepLinkConfig config)
    {
        // The host must equal a configured domain exactly, so subdomains do not match. Uri returns
        // host names in lower case and Contains respects case, so the domains must be configured
        // in lower case.
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || !config.DomainsList.Contains(address.Host))
            return null;
        // Takes the last path segment, without the query: /a/Xy12/ has the segments /, a/ and
        // Xy12/, which gives Xy12. A bare / gives an empty ID, which is rejected.
        var id = address.Segments[^1].TrimEnd('/');
        // Prevents path traversal: the ID becomes part of the path of a request that contains the player's token.
        return id is "" or "." or ".." || id.Contains('%') ? null : id;
    }

    private static Result<T> Fail<T>(string message) => Result<T>.Error(new InvalidOperationException(message));

    private async Task HandleLink(string url)
    {
        if (GetShortLinkIdFromUrl(url, _config) is not { } shortId)
            return;
        var response = await _service.Call(DeepLinkEndpoints.GetDeepLink, shortId);
        // Also covers failed requests, which have no link. A link without an action ID is dropped
        // because the action ID is the key for everything that follows.
        if (response.Value?.DeepLink is not { ActionId.Length: > 0 } link)
            return;
        // Stored before the event so that a handler can already call GetSessionParameter. A later
        // link for the same action replaces this one.
        _sessionLinks[link.ActionId] = link;
        _platform.Host.Raise(OnDeepLink, link, this);
    }

    /// <summary>
    /// Returns false for a payload that is malformed, does not fit T, or is the JSON null for a
    /// reference type. A link whose PayloadString is null makes the parser throw
    /// ArgumentNullException, which is why that is caught too.
    /// </summary>
    private bool TryRead<T>(DeepLink link, [NotNullWhen(true)] out T? payload)
    {
        try
        {
            payload = link.Payload<T>();
            return payload != null;
        }
        catch (Exception error) when (error is JsonException or ArgumentNullException)
        {
            _platform.Logger.LogDebug($"[DeepLink] Failed to deserialize session parameter: {error.Message}");
            payload = default;
            return false;
        }
    }
}
