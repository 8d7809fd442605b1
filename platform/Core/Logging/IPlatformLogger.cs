/*
 * Defines the platform's log levels, its logger contract and shorthand methods that supply the
 * level. A call such as LogInfo passes the compiler's caller name, line and path to Log, where
 * PlatformLogger drops the record if its level is above LogLevel; otherwise it fills in the
 * placeholders, writes the record and raises an event. Values for placeholders must be passed by
 * name, as in objects: [count], because a positional string after the message would become the
 * caller name.
 */
using System.Runtime.CompilerServices;

namespace Orvalis.Platform;

/// <summary>The severity of a log record. A logger ignores records that are less severe than its own level.</summary>
public enum PlatformLogLevel
{
    /// <summary>
    /// The numbers drive the filter: a record passes if its level is at most LogLevel. Fatal is 0,
    /// so -1 blocks it and all later levels, while Warn (2) lets Error (1) through but drops Info
    /// (3).
    /// </summary>
    Suppress = -1,
    Fatal,
    Error,
    Warn,
    Info,
    Debug,
    Trace,
}

/// <summary>Structured logging for all platform services. Thread-safe.</summary>
public interface IPlatformLogger
{
    /// <summary>
    /// PlatformLogger copies this from its options when it is constructed, so changing the options
    /// later has no effect.
    /// </summary>
    PlatformLogLevel LogLevel { get; }

    /// <summary>Adds fields to all later records, including those of other services.</summary>
    IPlatformLogger WithFields(IEnumerable<KeyValuePair<string, object?>> fields);

    /// <param name="objects">Values for the message's numbered placeholders. If there are none, the message may contain braces.</param>
    void Log(PlatformLogLevel level, string message, Exception? exception, string caller, int line, string file, params object?[] objects);
}

public static class PlatformLoggerExtensions
{
    /// <summary>
    /// Chained calls accumulate, because PlatformLogger keeps one shared set of fields and returns
    /// itself. A repeated key replaces the earlier value.
    /// </summary>
    public static IPlatformLogger WithField(this IPlatformLogger logger, string key, object? value) => logger.WithFields([new(key, value)]);

    public static void LogTrace(this IPlatformLogger logger, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Trace, message, null, caller, line, file, objects);

    /// <summary>
    /// An interpolated message is built before the level check, even if the record is then dropped;
    /// placeholders are filled in only after it.
    /// </summary>
    public static void LogDebug(this IPlatformLogger logger, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Debug, message, null, caller, line, file, objects);

    public static void LogInfo(this IPlatformLogger logger, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Info, message, null, caller, line, file, objects);

    public static void LogWarning(this IPlatformLogger logger, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Warn, message, null, caller, line, file, objects);

    /// <summary>
    /// The exception may be null: PlatformLogger then leaves the error message and stack trace
    /// null.
    /// </summary>
    public static void LogWarning(this IPlatformLogger logger, Exception? exception, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Warn, message, exception, caller, line, file, objects);

    public static void LogError(this IPlatformLogger logger, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Error, message, null, caller, line, file, objects);

    public static void LogError(this IPlatformLogger logger, Exception? exception, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Error, message, exception, caller, line, file, objects);

    public static void LogFatal(this IPlatformLogger logger, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Fatal, message, null, caller, line, file, objects);

    /// <summary>
    /// PlatformLogger calls this when an unhandled exception is ending the process, with a fixed
    /// caller name in place of the compiler's.
    /// </summary>
    public static void LogFatal(this IPlatformLogger logger, Exception? exception, string message,
        [CallerMemberName] string caller = "", [CallerLineNumber] int line = 0, [CallerFilePath] string file = "", params object?[] objects) =>
        logger.Log(PlatformLogLevel.Fatal, message, exception, caller, line, file, objects);
}
