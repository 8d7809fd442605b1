/*
 * Forwards calls from the modules to the platform's analytics and answers their questions about
 * the installation and the sessions from the identification service. It keeps no state of its own,
 * so each property reflects what identification returns at that moment. PlatformAnalytics.Create
 * wraps it around whichever analytics is in use, so a game's custom analytics receives the
 * modules' events too.
 */
using System.Globalization;
using Google.Protobuf;
using Qel.Modules;

namespace Orvalis.Platform.Analytics;

/// <summary>Adapter that offers the platform's analytics through the interface that the modules use.</summary>
internal sealed class LegacyAnalytics(IAnalytics analytics, IPlatformIdentification identification) : Qel.Modules.IAnalytics
{
    /// <summary>
    /// A constant, so modules need not call Initialize first. It does not consult IsInitialized of
    /// the wrapped analytics.
    /// </summary>
    public bool Initialized => true;

    public bool IsEnabled => true;

    public string AdId => identification.AdId;

    /// <summary>
    /// The invariant culture fixes the Gregorian calendar. With the device's culture, the year
    /// could differ, for example by 543 under Thai settings.
    /// </summary>
    public string ActivationDate => identification.FirstInstall.GameInstallDate.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    public bool IsFirstSession => identification.IsFirstSession;

    public bool IsReinstall => identification.IsReinstall;

    public int SessionCount => (int)identification.SessionCount;

    public string FirstInstallId => identification.DeviceId;

    public string FirstInstallAppVersion => identification.FirstInstall.GameVersion;

    public DateTime LastSession => identification.PreviousSessionStartDate;

    public void AddTrackingConsentListener(Action<bool> consentBlock) => analytics.AddTrackingConsentListener(consentBlock);

    public void Initialize()
    {
        // Nothing to do: the platform has already initialised its analytics.
    }

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false) =>
        analytics.SendEvent(eventId, parameters, oneTime);

    public void SendEvent(IMessage? message, bool oneTime = false) => analytics.SendEvent(message, oneTime);

    /// <summary>
    /// The wrapped analytics decides which keys to accept: PlatformAnalytics drops reserved and
    /// blank ones.
    /// </summary>
    public void SetHeaderModifier(string key, object value) => analytics.SetIdentifier(key, value);

    public void AddLogger(IAnalyticsLogger logger) => analytics.AddLogger(logger);

    public void RemoveLogger(IAnalyticsLogger logger) => analytics.RemoveLogger(logger);

    /// <summary>
    /// Drops entries without a value, because the target map holds only non-null strings, and
    /// converts the rest independently of the culture: level = 3, ratio = 0.5, clan = null becomes
    /// level = "3", ratio = "0.5". If there are no parameters at all, null is passed on.
    /// </summary>
    public void LogEvent(string eventId, IReadOnlyDictionary<string, object?>? parameters, bool oneTime = false) => analytics.SendEvent(
        eventId,
        parameters?.Where(static entry => entry.Value != null).ToDictionary(
            static entry => entry.Key,
            static entry => Convert.ToString(entry.Value, CultureInfo.InvariantCulture)!),
        oneTime);

    public void Upload() => analytics.TriggerAllEventsUpload();

    public void VeltoEventThreshold(long threshold)
    {
        // Not supported: the platform's event service decides when to upload events.
    }

    public void VeltoPeriodicUploadInterval(long interval)
    {
        // Not supported: the platform's event service decides when to upload events.
    }
}
