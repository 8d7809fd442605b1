using Logging;

namespace Qel.Modules;

/// <summary>Writes every event into the log, for debugging; <see cref="ModuleSettings.AnalyticsLoggers"/> can name it.</summary>
public class ConsoleAnalyticsLogger : IAnalyticsLogger
{
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) => Log.Current.Write(
        LogKind.Info,
        $"[{GetType().Name}] LogEvent eventId:{eventId} oneTime:{oneTime}\nparameters: {string.Concat(parameters.Select(static p => $"{p.Key}: {p.Value}\n"))}");
}

/// <summary>Stands in for the event service while one develops.</summary>
public sealed class VeltoConsoleLogger : ConsoleAnalyticsLogger;
