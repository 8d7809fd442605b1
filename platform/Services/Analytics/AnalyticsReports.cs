using Engine.Loop;

namespace Orvalis.Platform;

/// <summary>How the platform itself reports to analytics, which may be missing or the game's own.</summary>
internal static class AnalyticsReports
{
    /// <summary>Sends an event. An error in that costs the event and nothing that it tells of.</summary>
    public static void Report(this Analytics.IAnalytics? analytics, string eventId, IReadOnlyDictionary<string, string>? parameters = null)
    {
        Action<string> send = id => analytics?.SendEvent(id, parameters);
        send.Raise(eventId);
    }
}
