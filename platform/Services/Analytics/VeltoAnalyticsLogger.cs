/*
 * Bridges analytics calls to a native class through PhoneClasses. The constructor calls "Init"
 * with the app, player and installation details, so initialisation comes before any event, header
 * or upload request from this object. Each later method makes one native call. Methods are chosen
 * by name and arguments by position, so the compiler cannot check changes here against the native
 * side.
 */
using Engine.Phone;
using Orvalis.Platform.Utilities;
using Qel.Modules;

namespace Orvalis.Platform.Analytics;

/// <summary>Passes events to the event service.</summary>
internal sealed class VeltoAnalyticsLogger : IAnalyticsLogger
{
    private const string Native = "com.orvalisgroup.platform_engine.services.analytics.AnalyticsWrapper";
    private const string AppIdPrefix = "android-";

    private readonly PhoneClasses _phone;

    public VeltoAnalyticsLogger(PhoneClasses phone, IPlatformIdentification identification, IPlatformMetrics metrics, string appId, string? legacyAppId)
    {
        _phone = phone;
        var duration = metrics.CreateHistogram("orvalis.platform.sdk.analytics.session_duration");
        var first = identification.FirstInstall;
        // The app ID gets its prefix only if it is missing: "game" becomes "android-game", while
        // "android-game" stays as it is. The comparison is case-sensitive. The callback lets the
        // native side report session durations in milliseconds to the histogram.
        phone.Call(
            Native,
            "Init",
            false,
            appId.StartsWith(AppIdPrefix, StringComparison.Ordinal) ? appId : AppIdPrefix + appId,
            identification.Player.AccountId,
            identification.DeviceId,
            identification.CurrentInstall.GameInstallId,
            first.GameInstallDate.ToISO8601String(),
            first.GameVersion,
            first.GameBuildNumber,
            identification.IsReinstall,
            (Action<double>)(milliseconds => duration.Observe(milliseconds)),
            legacyAppId ?? "");
    }

    /// <summary>
    /// Splits the map into two parallel arrays in which equal positions belong together: a = 1, b =
    /// 2 becomes [a, b], [1, 2] and the count 2.
    /// </summary>
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
        _phone.Call(Native, "LogEvent", eventId, parameters.Keys.ToArray(), parameters.Values.ToArray(), parameters.Count, oneTime);

    public void SetHeaderModifier(string key, string value) => _phone.Call(Native, "AddHeaderModifier", key, value);

    public void TriggerAllEventsUpload() => _phone.Call(Native, "TriggerAllEventsUpload");
}
