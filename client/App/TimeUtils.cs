using Qel;

namespace Taloran.Client.App;

/// <summary>Tells spans of time in the short forms that screens have room for.</summary>
public static class TimeUtils
{
    // Who reads "1 s" has that second still before him.
    private static readonly TimeSpan AlmostOneSecond = TimeSpan.FromMilliseconds(999);

    /// <summary>Reads a time as servers tell it, in seconds since 1970; without one it is the last of all times, which means never.</summary>
    public static DateTime ConvertLongToDateTime(long seconds) => seconds < 1 ? DateTime.MaxValue : DateTimeExtensions.FromEpoch(seconds);

    /// <summary>The two largest units, the second one only where it is not 0: "5m 3s".</summary>
    public static string FormatTimeSpanShorter(TimeSpan timeSpan) => Format(timeSpan, "0", second: true, zero: false);

    /// <summary>The two largest units in two digits each, the second one only where it is not 0: "05m 03s".</summary>
    public static string FormatTimeSpanShorterFixedSize(TimeSpan timeSpan) => Format(timeSpan, "00", second: true, zero: false);

    /// <summary>The two largest units in two digits each: "05m 00s".</summary>
    public static string FormatTimeSpanShorterTimeLeft(TimeSpan timeSpan) => Format(timeSpan, "00", second: true, zero: true);

    /// <summary>The largest unit alone: "5m".</summary>
    public static string FormatTimeSpanShortestTimeLeft(TimeSpan timeSpan) => Format(timeSpan, "0", second: false, zero: false);

    /// <summary>The largest unit in a word: "5 MINUTES".</summary>
    public static string FormatTimeLeft(TimeSpan timeSpan)
    {
        var (count, unit) = timeSpan.Days > 0 ? (timeSpan.Days, "DAY")
            : timeSpan.Hours > 0 ? (timeSpan.Hours, "HOUR")
            : timeSpan.Minutes > 0 ? (timeSpan.Minutes, "MINUTE")
            : (timeSpan.Seconds, "SECOND");
        return $"{count} {unit}{(count == 1 ? "" : "S")}";
    }

    private static string Format(TimeSpan timeSpan, string digits, bool second, bool zero)
    {
        var time = timeSpan + AlmostOneSecond;
        (int Count, char Unit)[] parts = [(time.Days, 'd'), (time.Hours, 'h'), (time.Minutes, 'm'), (time.Seconds, 's')];
        var first = Math.Max(0, Array.FindIndex(parts, static part => part.Count > 0));
        if (time < TimeSpan.FromSeconds(1))
            first = parts.Length - 1;
        var text = Part(first);
        if (!second || first == parts.Length - 1)
            return text;
        return $"{text} {(zero || parts[first + 1].Count > 0 ? Part(first + 1) : "")}";

        string Part(int i) => $"{parts[i].Count.ToString(digits, null)}{parts[i].Unit}";
    }
}
