using System.Runtime.CompilerServices;

namespace Logging;

/// <summary>Logs messages with a tag, usually the name of the class that they come from.</summary>
public static class Logger
{
    public enum Type
    {
        VERBOSE,
        DEBUG,
        INFO,
        WARN,
        ERROR,
    }

    /// <summary>The lowest level that is logged, for the whole process.</summary>
    public static Type LogLevel { get; set; } = Type.INFO;

    public static void LogVerbose(string? tag, string? text, object? context = null, Exception? exception = null) =>
        Log(Type.VERBOSE, tag, text, context, exception);

    public static void LogVerbose(string? tag, string? text, Exception? exception) => Log(Type.VERBOSE, tag, text, null, exception);

    public static void LogDebug(string? tag, string? text, object? context = null, Exception? exception = null) =>
        Log(Type.DEBUG, tag, text, context, exception);

    public static void LogDebug(string? tag, string? text, Exception? exception) => Log(Type.DEBUG, tag, text, null, exception);

    public static void LogInfo(string? tag, string? text, object? context = null, Exception? exception = null) => Log(Type.INFO, tag, text, context, exception);

    public static void LogInfo(string? tag, string? text, Exception? exception) => Log(Type.INFO, tag, text, null, exception);

    /// <param name="template">Identifies entries of the same kind. By default, this is the source code of the text argument.</param>
    public static void LogWarn(
        string? tag,
        string? text,
        object? context = null,
        Exception? exception = null,
        [CallerArgumentExpression(nameof(text))] string template = "") =>
        Log(Type.WARN, tag, text, context, exception, template);

    public static void LogWarn(string? tag, string? text, Exception? exception, [CallerArgumentExpression(nameof(text))] string template = "") =>
        Log(Type.WARN, tag, text, null, exception, template);

    public static void LogError(
        string? tag,
        string? text,
        object? context = null,
        Exception? exception = null,
        [CallerArgumentExpression(nameof(text))] string template = "") =>
        Log(Type.ERROR, tag, text, context, exception, template);

    public static void LogError(string? tag, string? text, Exception? exception, [CallerArgumentExpression(nameof(text))] string template = "") =>
        Log(Type.ERROR, tag, text, null, exception, template);

    private static void Log(Type type, string? tag, string? text, object? context, Exception? exception, string template = "")
    {
        if (type < LogLevel)
            return;
        var log = Logging.Log.Current;
        var kind = type switch
        {
            Type.ERROR => LogKind.Error,
            Type.WARN => LogKind.Warning,
            _ => LogKind.Info,
        };
        log.Write(kind, $"[{tag}]: <{type}> {text}", context, $"[{tag}] {template}");
        if (exception != null)
            log.Write(exception, context);
    }
}
