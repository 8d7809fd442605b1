using Engine.Loop;

namespace Orvalis.Platform;

/// <summary>Reports the platform's own events to analytics, which can be missing or belong to the game.</summary>
internal static class AnalyticsReports
{
    /// <summary>Sends an event. If that fails, the caller is not affected.</summary>
    public static void Report(this Analytics.IAnalytics? analytics, string eventId, IReadOnlyDictionary<string, string>? parameters = null)
    {
        Action<string> send = id => analytics?.SendEvent(id, parameters);
        send.Raise(eventId);
    }
}
