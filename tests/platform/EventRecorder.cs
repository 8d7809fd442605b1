using Qel.Modules;

namespace Orvalis.Platform.Tests;

/// <summary>Records the analytics events of one service, and the values of the given parameters.</summary>
internal sealed class EventRecorder(List<string> events, string service, params string[] parameters) : IAnalyticsLogger
{
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> values, bool oneTime)
    {
        if (eventId.Split(':') is [var sender, var name] && sender == service)
            events.Add(string.Join(' ', [name, .. parameters.Select(key => values.GetValueOrDefault(key)).Where(static value => value != null)]));
    }
}
