using System.Globalization;
using Engine;
using Engine.Services;
using Google.Protobuf;

namespace Qel.Modules;

/// <summary>The analytics of the current host. Drops events until <see cref="Current"/> is set.</summary>
public static class Analytics
{
    public static IAnalytics Current
    {
        get => HostSlot.Value ??= new NullAnalytics();
        set => HostSlot.Value = value;
    }

    public static bool Initialized => Current.Initialized;

    public static bool IsEnabled => Current.IsEnabled;

    public static string AdId => Current.AdId;

    public static string ActivationDate => Current.ActivationDate;

    public static bool IsFirstSession => Current.IsFirstSession;

    public static bool IsReinstall => Current.IsReinstall;

    public static int SessionCount => Current.SessionCount;

    public static string FirstInstallId => Current.FirstInstallId;

    public static string FirstInstallAppVersion => Current.FirstInstallAppVersion;

    public static DateTime LastSession => Current.LastSession;

    private static Slot<IAnalytics> HostSlot => EngineHost.Current!.Service<Slot<IAnalytics>>();

    public static void AddTrackingConsentListener(Action<bool> consentBlock) => Current.AddTrackingConsentListener(consentBlock);

    public static void Initialize() => Current.Initialize();

    public static void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false) =>
        Current.SendEvent(eventId, parameters, oneTime);

    public static void SendEvent(IMessage? message, bool oneTime = false) => Current.SendEvent(message, oneTime);

    public static void SetHeaderModifier(string key, object value) => Current.SetHeaderModifier(key, value);

    public static void AddLogger(IAnalyticsLogger logger) => Current.AddLogger(logger);

    public static void RemoveLogger(IAnalyticsLogger logger) => Current.RemoveLogger(logger);

    public static void LogEvent(string eventId, IReadOnlyDictionary<string, object?>? parameters, bool oneTime = false) =>
        Current.LogEvent(eventId, parameters, oneTime);

    public static void Upload() => Current.Upload();

    /// <inheritdoc cref="IAnalytics.Upload"/>
    public static void TriggerAllEventsUpload() => Upload();

    public static void VeltoEventThreshold(long threshold) => Current.VeltoEventThreshold(threshold);

    public static void VeltoPeriodicUploadInterval(long interval) => Current.VeltoPeriodicUploadInterval(interval);
}

/// <summary>Stores when the last session ended.</summary>
public static class AnalyticsUtils
{
    private const string Key = "analytics-lastsessiontime";

    public static DateTime LastSession
    {
        get => DateTime.TryParse(
                EngineHost.Current!.Preferences.Get(Key),
                CultureInfo.InvariantCulture,
                DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal,
                out var time)
            ? time
            : AppDateTime.UtcNow;
        internal set => EngineHost.Current!.Preferences.Set(Key, value.ToString(CultureInfo.InvariantCulture));
    }
}
