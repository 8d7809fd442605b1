/*
 * Accepts calls and discards them, so callers need no null checks when a game reports nothing.
 * IsInitialized overrides the interface's default of true, while Dispose relies on the interface's
 * empty default.
 */
using Google.Protobuf;
using Qel.Modules;

namespace Orvalis.Platform.Analytics;

/// <summary>Null object for games that report nothing. Use it as <see cref="AnalyticsOptions.CustomAnalytics"/>.</summary>
public sealed class NullAnalytics : IAnalytics
{
    public bool IsInitialized => false;

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false)
    {
    }

    public void SendEvent(IMessage? message, bool oneTime = false)
    {
    }

    public void SetIdentifier(string key, object? value)
    {
    }

    public void AddLogger(IAnalyticsLogger logger)
    {
    }

    public void RemoveLogger(IAnalyticsLogger logger)
    {
    }

    public void TriggerAllEventsUpload()
    {
    }

    /// <summary>
    /// Drops the callback without calling it, so nothing that must run may depend on the answer.
    /// </summary>
    public void AddTrackingConsentListener(Action<bool> callback)
    {
    }
}
