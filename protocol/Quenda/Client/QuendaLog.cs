/*
 * Filters messages by level and passes the rest to a replaceable function, which by default writes
 * them to the process log.
 */
using Engine.Loop;
using Logging;

namespace Quenda;

public enum QuendaLogLevel
{
    Debug,
    Info,
    Warn,
    Error,

    /// <summary>Logs nothing.</summary>
    Disable,
}

/// <summary>The log of all connections of the process.</summary>
internal static class QuendaLog
{
    /// <summary>The lowest level to log.</summary>
    public static QuendaLogLevel Level { get; set; } = QuendaLogLevel.Disable;

    public static Action<QuendaLogLevel, string> Function { get; set; } = static (level, message) => Log.Current.Write(
        level switch
        {
            QuendaLogLevel.Error => LogKind.Error,
            QuendaLogLevel.Warn => LogKind.Warning,
            _ => LogKind.Info,
        },
        $"[{level.ToString().ToUpperInvariant()}] {message}");

    public static void Write(QuendaLogLevel level, string message)
    {
        // Levels compare in the order of their declaration: at Warn (2), an Error (3) is logged
        // and an Info (1) is dropped.
        if (level >= Level)
            Function.Raise(level, message);
    }
}
