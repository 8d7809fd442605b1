/*
 * Distributes events to a list of loggers and keeps the player's ID in the event service's headers
 * up to date. Create is the entry point: it takes the game's own analytics or builds this class,
 * then hooks up account changes, sends the device information and registers the adapter for the
 * modules. Events go to the whole list, but identifiers and upload requests go straight to _velto.
 * The constructor subscribes to player changes and Dispose ends that subscription, so the two must
 * stay paired.
 */
using System.Globalization;
using Google.Protobuf;
using Orvalis.Platform.Account;
using Qel.Modules;

namespace Orvalis.Platform.Analytics;

internal sealed class PlatformAnalytics : IAnalytics, IDisposable
{
    private static readonly string[] ReservedIdentifierKeys = [AnalyticsConstants.ReservedAccountIdKey, AnalyticsConstants.ReservedLegacyPlayerIdKey];

    private readonly VeltoAnalyticsLogger _velto;
    /// <summary>
    /// Starts with the same object as _velto and should hold no logger twice, or that logger would
    /// record each event twice. The constructor and AddLogger both guard this.
    /// </summary>
    private readonly List<IAnalyticsLogger> _loggers;
    private readonly IPlatformIdentification _identification;
    private readonly ITrackingTransparency _trackingTransparency;
    private readonly IPlatformLogger _logger;

    public PlatformAnalytics(
        VeltoAnalyticsLogger velto,
        IEnumerable<IAnalyticsLogger> loggers,
        IPlatformIdentification identification,
        ITrackingTransparency trackingTransparency,
        IPlatformLogger logger)
    {
        _velto = velto;
        // Distinct removes repeats among the given loggers: [A, B, A] becomes [velto, A, B].
        _loggers = [velto, .. loggers.Distinct()];
        _identification = identification;
        _trackingTransparency = trackingTransparency;
        _logger = logger;
        // Sets the headers at once instead of waiting for the first PlayerUpdated.
        SetPlayer(identification.Player);
        identification.PlayerUpdated += SetPlayer;
    }

    /// <summary>
    /// Returns the game's own analytics, or creates the platform's if there are none. Also reports device information and account
    /// changes.
    /// </summary>
    public static IAnalytics Create(OrvalisPlatform platform, AnalyticsOptions options)
    {
        var identification = platform.Identification;
        // The right-hand side runs only without custom analytics. Otherwise the native event
        // service is not initialised here, and the loggers and app IDs in the options are not
        // used.
        var analytics = options.CustomAnalytics ?? new PlatformAnalytics(
            new VeltoAnalyticsLogger(platform.Host.Phone, identification, platform.Telemetry.Metrics, options.VeltoAppId, options.LegacyAndroidVeltoAppId),
            options.Loggers ?? [],
            identification,
            platform.Find<ITrackingTransparency>()!,
            platform.Logger);
        // Assigns the handler rather than adding it, so it replaces any earlier one. The session
        // length is rounded to whole seconds: 90.6 is sent as "91".
        platform.Account.Links.AccountChanged = change => analytics.Report("ChangeAccountId", new Dictionary<string, string>
        {
            ["oldAccountId"] = change.FormerId,
            ["newAccountId"] = change.NewId,
            ["associatedLoginProvider"] = change.Provider.ToCanonicalString(),
            ["sessionLengthInSeconds"] = identification.SessionDuration.TotalSeconds.ToString("0", CultureInfo.InvariantCulture),
            ["isNewAccountCreation"] = change.IsFirstProvider ? "true" : "false",
            ["isEphemeralAccountIdDiscard"] = change.IsFormerLost ? "true" : "false",
        });
        DeviceSettings.Send(platform.Host, platform.DeviceInfo, analytics);
        platform.Add(new LegacyAnalytics(analytics, identification));
        return analytics;
    }

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false) =>
        _loggers.LogEvent(eventId, parameters, oneTime);

    public void SendEvent(IMessage? message, bool oneTime = false)
    {
        // A null message sends nothing. Others take the same route as named events, so they reach
        // the same loggers.
        if (message != null)
            SendEvent(ProtobufVeltoParser.GetProtoName(message), ProtobufVeltoParser.ToStringMap(message), oneTime);
    }

    public void SetIdentifier(string key, object? value)
    {
        // Comes before the logging, so an attempt to set a reserved key leaves no trace in the
        // log.
        if (ReservedIdentifierKeys.Contains(key))
            return;
        _logger.LogDebug("[Analytics] Setting header identifier: (key: {0}, value: {1})", objects: [key, value]);
        if (string.IsNullOrWhiteSpace(key))
        {
            _logger.LogDebug("[Analytics] Empty header identifier detected, skipping (value: '{0}')", objects: value);
            return;
        }
        // A null value is sent as empty text, and numbers look the same in every culture.
        _velto.SetHeaderModifier(key, Convert.ToString(value, CultureInfo.InvariantCulture) ?? "");
    }

    public void AddLogger(IAnalyticsLogger logger)
    {
        if (!_loggers.Contains(logger))
            _loggers.Add(logger);
    }

    public void RemoveLogger(IAnalyticsLogger logger) => _loggers.Remove(logger);

    public void TriggerAllEventsUpload() => _velto.TriggerAllEventsUpload();

    /// <summary>
    /// Any status other than Granted is passed on as false. When and how often the callback runs
    /// depends on OnStatusResolved.
    /// </summary>
    public void AddTrackingConsentListener(Action<bool> callback) =>
        _trackingTransparency.OnStatusResolved += status => callback(status == TrackingTransparencyStatus.Granted);

    public void Dispose()
    {
        TriggerAllEventsUpload();
        // Without this, the identification service would keep a reference to this object and go on
        // updating the headers after disposal.
        _identification.PlayerUpdated -= SetPlayer;
    }

    /// <summary>
    /// Writes the account ID under both reserved keys. It calls _velto directly because
    /// SetIdentifier ignores these keys.
    /// </summary>
    private void SetPlayer(IPlatformPlayer player)
    {
        foreach (var key in ReservedIdentifierKeys)
            _velto.SetHeaderModifier(key, player.AccountId);
    }
}
