using Qel.Modules;
using Taloran.Shared.Util;

namespace Taloran.Client.App;

/// <summary>Adds every analytics event to crash reports as a breadcrumb.</summary>
public sealed class ObservabilityAnalyticsLogger : IAnalyticsLogger
{
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
        Observability.LogBreadcrumb($"Event: {eventId}\n{string.Concat(parameters.Select(static pair => $"{pair.Key}: {pair.Value}\n"))}");
}
