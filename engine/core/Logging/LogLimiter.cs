using System.Diagnostics;
using System.Globalization;
using System.Reflection;

namespace Logging;

/// <summary>
/// Log limit, for servers: strangers cause entries as often as they like, and what they send stands in them. So each kind of
/// warning or error is written once a minute, short and on one line, where it can neither fill the disk nor pass for another entry.
/// </summary>
internal sealed class LogLimiter
{
    private const int MaxLength = 500;
    private const long MinInterval = 60_000;

    private readonly Lock _lock = new();
    private readonly Dictionary<(string Template, Type? Fault, string? Origin), long> _lastWritten = [];

    /// <summary>Whether nothing of the same kind was written within the last minute.</summary>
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

    /// <summary>The beginning of a text, without what would begin another line or move the cursor of a console.</summary>
    public static string Shorten(string text)
    {
        var beginning = text.Length > MaxLength ? text[..MaxLength] + "..." : text;
        return beginning.All(IsHarmless) ? beginning : string.Concat(beginning.Select(static character => IsHarmless(character) ? character : ' '));
    }

    /// <summary>A fault and its causes, each with the place that it came from.</summary>
    public static string Describe(Exception error)
    {
        var lines = $"{error.GetType()}: {Shorten(error.Message)}{Environment.NewLine}{error.StackTrace}";
        return error.InnerException is { } cause ? $"{lines}{Environment.NewLine} because of {Describe(cause)}" : lines;
    }

    private static bool IsHarmless(char character) =>
        CharUnicodeInfo.GetUnicodeCategory(character) is not (UnicodeCategory.Control or UnicodeCategory.Format or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator);

    /// <summary>
    /// The method in which a fault has begun, leaving out the libraries: these throw the same for a stranger who hangs up as
    /// for an endpoint that crashes. So there are no more kinds of faults than this program has methods.
    /// </summary>
    private static string? FindOrigin(Exception? error) => error == null ? null : new StackTrace(error).GetFrames()
        .Select(static frame => frame.GetMethod())
        .Where(IsOwn)
        .Select(static method => $"{method!.DeclaringType}.{method.Name}")
        .FirstOrDefault();

    // What calls an endpoint is compiled at run time and belongs to no type. Often it is all that is left, as the endpoint was inlined.
    private static bool IsOwn(MethodBase? method) =>
        method is { DeclaringType: null } || method?.DeclaringType?.Namespace?.Split('.')[0] is not (null or "System" or "Microsoft");
}
