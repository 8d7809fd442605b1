using System.Diagnostics;
using System.Globalization;
using System.Reflection;

namespace Logging;

/// <summary>
/// Log limit for servers: untrusted clients can cause any number of entries, which contain data from them. So each kind of warning
/// or error is written at most once a minute. The text is short and on a single line so that it cannot fill the disk or imitate
/// another entry.
/// </summary>
internal sealed class LogLimiter
{
    private const int MaxLength = 500;
    private const long MinInterval = 60_000;

    private readonly Lock _lock = new();
    private readonly Dictionary<(string Template, Type? Error, string? Origin), long> _lastWritten = [];

    /// <summary>Whether an entry should be written. Warnings and errors of the same kind are written at most once a minute.</summary>
    public bool IsDue(in LogEntry entry)
    {
        if (entry.Kind == LogKind.Info)
            return true;
        var kind = (entry.Template, entry.Error?.GetType(), FindOrigin(entry.Error));
        var now = Environment.TickCount64;
        lock (_lock)
        {
            if (_lastWritten.TryGetValue(kind, out var last) && now - last < MinInterval)
                return false;
            _lastWritten[kind] = now;
            return true;
        }
    }

    /// <summary>Shortens a string and replaces characters that would start a new line or move the cursor of a console.</summary>
    public static string Shorten(string text)
    {
        var beginning = text.Length > MaxLength ? text[..MaxLength] + "..." : text;
        return beginning.All(IsHarmless) ? beginning : string.Concat(beginning.Select(static character => IsHarmless(character) ? character : ' '));
    }

    /// <summary>Describes an exception and its causes, each with its stack trace.</summary>
    public static string Describe(Exception error)
    {
        var lines = $"{error.GetType()}: {Shorten(error.Message)}{Environment.NewLine}{error.StackTrace}";
        return error.InnerException is { } cause ? $"{lines}{Environment.NewLine} because of {Describe(cause)}" : lines;
    }

    private static bool IsHarmless(char character) =>
        CharUnicodeInfo.GetUnicodeCategory(character)
            is not (UnicodeCategory.Control or UnicodeCategory.Format or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator);

    /// <summary>
    /// Returns the first method of this program in the stack trace. Methods of libraries are ignored, because they throw the same
    /// exception when a client disconnects as when an endpoint crashes. This also limits the number of different errors.
    /// </summary>
    private static string? FindOrigin(Exception? error) => error == null ? null : new StackTrace(error).GetFrames()
        .Select(static frame => frame.GetMethod())
        .Where(IsOwn)
        .Select(static method => $"{method!.DeclaringType}.{method.Name}")
        .FirstOrDefault();

    // Includes methods without a type: endpoints are called by code that is compiled at run time and belongs to no type. If an
    // endpoint was inlined, this caller is often the only method left in the stack trace.
    private static bool IsOwn(MethodBase? method) =>
        method is { DeclaringType: null } || method?.DeclaringType?.Namespace?.Split('.')[0] is not (null or "System" or "Microsoft");
}
