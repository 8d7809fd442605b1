using Engine.Loop;

namespace Orvalis.Platform;

/// <summary>Reports the platform's own events to analytics.</summary>
internal static class AnalyticsReports
{
    /// <summary>Sends an event if analytics is enabled. Errors are only logged.</summary>
    public static void Report(this Analytics.IAnalytics? analytics, string eventId, IReadOnlyDictionary<string, string>? parameters = null)
    {
        Action<string> send = id => analytics?.SendEvent(id, parameters);
        send.Raise(eventId);
    }
}
