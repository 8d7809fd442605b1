/*
 * Answers every property except LastSession with a fixed neutral value and leaves most methods
 * empty, so that callers need no null check. Nothing is queued, so events sent here are lost.
 */
using Google.Protobuf;

namespace Qel.Modules;

/// <summary>Null object that is used until analytics are installed. Drops all events.</summary>
public sealed class NullAnalytics : IAnalytics
{
    public bool Initialized => false;

    public bool IsEnabled => false;

    public string AdId => "";

    public string ActivationDate => "";

    public bool IsFirstSession => false;

    public bool IsReinstall => false;

    public int SessionCount => 0;

    public string FirstInstallId => "";

    public string FirstInstallAppVersion => "";

    public DateTime LastSession => AnalyticsUtils.LastSession;

    /// <summary>
    /// Throws instead of returning silently, which would let a caller that comes too early believe
    /// that analytics are running.
    /// </summary>
    public void Initialize() => throw new InvalidOperationException("Cannot initialize NullAnalytics. You should wait for scene loading before calling Initialize.");

    /// <summary>
    /// The callback is dropped without being called, so a caller must not wait for an answer.
    /// </summary>
    public void AddTrackingConsentListener(Action<bool> consentBlock)
    {
    }

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false)
    {
    }

    public void SendEvent(IMessage? message, bool oneTime = false)
    {
    }

    public void SetHeaderModifier(string key, object value)
    {
    }

    /// <summary>
    /// The logger is not kept, so it receives no events.
    /// </summary>
    public void AddLogger(IAnalyticsLogger logger)
    {
    }

    public void RemoveLogger(IAnalyticsLogger logger)
    {
    }

    public void LogEvent(string eventId, IReadOnlyDictionary<string, object?>? parameters, bool oneTime = false)
    {
    }

    public void Upload()
    {
    }

    public void VeltoEventThreshold(long threshold)
    {
    }

    public void VeltoPeriodicUploadInterval(long interval)
    {
    }
}
