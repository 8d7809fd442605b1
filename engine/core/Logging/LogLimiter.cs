using System.Diagnostics;
using System.Globalization;
using System.Reflection;

namespace Logging;

/// <summary>
/// Log limit for servers, where untrusted clients can cause any number of entries that contain their data. Each kind of warning or
/// error is written at most once a minute so that clients cannot fill the disk. Messages are short and on a single line so that they
/// cannot imitate another entry.
/// </summary>
internal sealed class LogLimiter
{
    private const int MaxLength = 500;
    private const long MinInterval = 60_000;

    private readonly Lock _lock = new();
    private readonly Dictionary<(LogKind Kind, string Template, Type? Error, string? Origin), long> _lastWritten = [];

    /// <summary>Whether an entry should be written. Warnings and errors of the same kind are written at most once a minute.</summary>
    public bool IsDue(in LogEntry entry)
    {
        if (entry.Kind == LogKind.Info)
            return true;
        var kind = (entry.Kind, entry.Template, entry.Error?.GetType(), FindOrigin(entry.Error));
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
    /// Returns the innermost method in the stack trace that is not from .NET, or null. This tells apart errors with the same exception,
    /// such as an endpoint that crashes and a client that disconnects.
    /// </summary>
    private static string? FindOrigin(Exception? error) => error == null ? null : new StackTrace(error).GetFrames()
        .Select(static frame => frame.GetMethod())
        .Where(IsOwn)
        .Select(static method => $"{method!.DeclaringType}.{method.Name}")
        .FirstOrDefault();

    // Methods without a declaring type are generated at run time to call endpoints. They count as own code because an endpoint may be
    // inlined into them.
    private static bool IsOwn(MethodBase? method) =>
        method is { DeclaringType: null } || method?.DeclaringType?.Namespace?.Split('.')[0] is not (null or "System" or "Microsoft");
}
