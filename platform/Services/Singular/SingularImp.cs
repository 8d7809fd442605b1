/*
 * Wraps the attribution SDK for the game and also reports events and revenue to analytics. The
 * constructor sets the installation's properties, starts the SDK, passes on the account ID and
 * then follows player updates until Dispose. If a Facebook app ID is configured, it also starts
 * Facebook, whose callback adds an anonymous ID to the global properties. Calls for global
 * properties go straight to the SDK.
 */
using System.Globalization;
using Orvalis.Platform.UserAcquisition;
using Qel.Modules.Device;

namespace Orvalis.Platform;

/// <summary>Initialises the attribution SDK and updates its user ID when the player's account changes.</summary>
internal sealed class SingularImp : ISingular, IDisposable
{
    private readonly SingularSdk _sdk;
    private readonly IPlatformIdentification _identification;
    private readonly Analytics.IAnalytics? _analytics;

    /// <param name="analytics">Also receives everything that is reported. Can be null.</param>
    public SingularImp(
        SingularSdk sdk,
        IPlatformIdentification identification,
        Analytics.IAnalytics? analytics,
        IFacebook facebook,
        FacebookSdk facebookSdk,
        IPlatformLogger logger)
    {
        _sdk = sdk;
        _identification = identification;
        _analytics = analytics;
        var settings = new SingularSettings(
            BuildSettings.SingularKey(identification.Environment),
            BuildSettings.SingularSecret(identification.Environment))
        { FacebookAppId = facebookSdk.AppId };
        // Without an app ID, Facebook is not started here and fbAnon is not set. The anonymous ID
        // is read inside the callback, so its value is the one present when Facebook calls back.
        if (facebookSdk.AppId.Length > 0)
            facebook.Init(() => SetAnonymousId(facebookSdk.AnonymousId, logger), null);
        // Both IDs are set before Initialize so that the SDK already has them when it starts.
        // Overriding replaces values that it may still hold.
        sdk.SetGlobalProperty("iu", identification.CurrentInstall.GameInstallId, overrideExisting: true);
        sdk.SetGlobalProperty("fiu", identification.DeviceId, overrideExisting: true);
        analytics.Report("singular:Initialize");
        sdk.Initialize(settings);
        // Sets the current account at once; the subscription on the next line covers later
        // changes.
        SetPlayer(identification.Player);
        identification.PlayerUpdated += SetPlayer;
    }

    /// <summary>
    /// Relies on IFacebook being registered with the platform whenever a Facebook app ID is set,
    /// since the constructor calls it only then.
    /// </summary>
    public static SingularImp Create(OrvalisPlatform platform) =>
        new(
            platform.Host.Service<SingularSdk>(),
            platform.Identification,
            platform.Analytics,
            platform.Find<IFacebook>()!,
            platform.Host.Service<FacebookSdk>(),
            platform.Logger);

    public IReadOnlyDictionary<string, string> GetGlobalProperties() => _sdk.GlobalProperties;

    public bool SetGlobalProperty(string key, string value, bool overrideExisting) => _sdk.SetGlobalProperty(key, value, overrideExisting);

    public void UnsetGlobalProperty(string key) => _sdk.UnsetGlobalProperty(key);

    public void ClearGlobalProperties() => _sdk.ClearGlobalProperties();

    /// <summary>
    /// Assigns the handler, so a second call replaces the first handler. The SDK's link is copied
    /// into the platform's own record, which keeps SDK types out of the game's code.
    /// </summary>
    public void SetSingularLinkHandler(SingularLinkHandler handler) =>
        _sdk.LinkHandler = link => handler.OnSingularLinkResolved(new SingularLinkParams(link.DeepLink, link.Passthrough, link.IsDeferred, link.UrlParameters));

    public void SetDeferredDeepLinkHandler(SingularDeferredDeepLinkHandler handler) => _sdk.DeferredDeepLinkHandler = handler.OnDeferredDeepLink;

    public void SendEvent(string name)
    {
        _analytics.Report("singular:Event", new Dictionary<string, string> { ["name"] = name });
        _sdk.Event(name);
    }

    public void SendCustomRevenueEvent(string eventName, string currency, double amount)
    {
        // Analytics takes text, and the invariant culture keeps 4.99 as "4.99" on a device whose
        // language writes "4,99". The SDK receives the number itself.
        _analytics.Report("singular:CustomRevenueEvent", new Dictionary<string, string>
        {
            ["name"] = eventName,
            ["currency"] = currency,
            ["amount"] = amount.ToString(CultureInfo.InvariantCulture),
        });
        _sdk.CustomRevenue(eventName, currency, amount);
    }

    /// <summary>
    /// Without this, the identification would keep this object alive and go on changing the SDK's
    /// user ID.
    /// </summary>
    public void Dispose() => _identification.PlayerUpdated -= SetPlayer;

    private void SetPlayer(IPlatformPlayer player) => _sdk.CustomUserId = player.AccountId;

    /// <summary>
    /// An empty ID is still logged and reported, which shows that Facebook supplied none, but it
    /// does not become a global property.
    /// </summary>
    private void SetAnonymousId(string id, IPlatformLogger logger)
    {
        logger.LogDebug($"[Singular] Loading anonID {id}");
        _analytics.Report("singular:ConfigureFBAnon", new Dictionary<string, string> { ["anonId"] = id, ["init"] = "automatic" });
        if (id.Length > 0)
            _sdk.SetGlobalProperty("fbAnon", id, overrideExisting: true);
    }
}
