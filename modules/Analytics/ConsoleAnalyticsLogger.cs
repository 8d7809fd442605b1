using Logging;

namespace Qel.Modules;

/// <summary>Writes all events to the log, for debugging. Can be added to <see cref="ModuleSettings.AnalyticsLoggers"/>.</summary>
public class ConsoleAnalyticsLogger : IAnalyticsLogger
{
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) => Log.Current.Write(
        LogKind.Info,
        $"[{GetType().Name}] LogEvent eventId:{eventId} oneTime:{oneTime}\nparameters: {string.Concat(parameters.Select(static p => $"{p.Key}: {p.Value}\n"))}");
}

/// <summary>Like <see cref="ConsoleAnalyticsLogger"/>, but with another name in the log.</summary>
public sealed class VeltoConsoleLogger : ConsoleAnalyticsLogger;
