using Qel;

namespace Taloran.Client.App;

/// <summary>Converts Unix times and formats time spans in short forms for screens.</summary>
public static class TimeUtils
{
    // Rounds up so that a countdown shows "1s" until the last second has passed.
    private static readonly TimeSpan AlmostOneSecond = TimeSpan.FromMilliseconds(999);

    /// <summary>Converts a Unix time in seconds. Returns <see cref="DateTime.MaxValue"/>, which means never, for values below 1.</summary>
    public static DateTime ConvertLongToDateTime(long seconds) => seconds < 1 ? DateTime.MaxValue : DateTimeExtensions.FromEpoch(seconds);

    /// <summary>Returns the Unix time in seconds, or 0 for <see cref="DateTime.MaxValue"/>.</summary>
    public static long ConvertDateTimeToLong(DateTime time) => time == DateTime.MaxValue ? 0 : time.ToEpoch();

    /// <summary>Returns the minutes and seconds, but not the hours: "1:15".</summary>
    public static string FormatShortTime(TimeSpan timeSpan) => $"{timeSpan.Minutes}:{timeSpan.Seconds:00}";

    /// <summary>Returns all units that are not 0: "1d 5m 3s". Returns "0s" if all are 0.</summary>
    public static string FormatTimeSpan(TimeSpan timeSpan)
    {
        var parts = Split(timeSpan);
        var largest = FindLargest(parts);
        return string.Concat(parts[largest..]
            .Where((part, i) => i == 0 || part.Count > 0)
            .Select(static part => part.Unit == 's' ? $"{part.Count}s" : $"{part.Count}{part.Unit} "));
    }

    /// <summary>Returns the two largest units, but no seconds: "1h 5m" or "5m".</summary>
    public static string FormatTimeSpanMinutes(TimeSpan timeSpan) =>
        (timeSpan + AlmostOneSecond).TotalHours < 1 ? $"{(timeSpan + AlmostOneSecond).Minutes}m" : FormatTimeSpanShorter(timeSpan);

    /// <summary>Returns the two largest units, but leaves out the smaller one if it is 0: "5m 3s".</summary>
    public static string FormatTimeSpanShorter(TimeSpan timeSpan) => Format(timeSpan, "0", showSecondUnit: true, showZero: false);

    /// <summary>Returns the two largest units with two digits each, but leaves out the smaller one if it is 0: "05m 03s".</summary>
    public static string FormatTimeSpanShorterFixedSize(TimeSpan timeSpan) => Format(timeSpan, "00", showSecondUnit: true, showZero: false);

    /// <summary>Returns the two largest units with two digits each: "05m 00s".</summary>
    public static string FormatTimeSpanShorterTimeLeft(TimeSpan timeSpan) => Format(timeSpan, "00", showSecondUnit: true, showZero: true);

    /// <summary>Returns only the largest unit: "5m".</summary>
    public static string FormatTimeSpanShortestTimeLeft(TimeSpan timeSpan) => Format(timeSpan, "0", showSecondUnit: false, showZero: false);

    /// <summary>Returns only the largest unit, as a word: "5 MINUTES".</summary>
    public static string FormatTimeLeft(TimeSpan timeSpan)
    {
        var (count, unit) = timeSpan.Days > 0 ? (timeSpan.Days, "DAY")
            : timeSpan.Hours > 0 ? (timeSpan.Hours, "HOUR")
            : timeSpan.Minutes > 0 ? (timeSpan.Minutes, "MINUTE")
            : (timeSpan.Seconds, "SECOND");
        return $"{count} {unit}{(count == 1 ? "" : "S")}";
    }

    private static string Format(TimeSpan timeSpan, string digits, bool showSecondUnit, bool showZero)
    {
        var parts = Split(timeSpan);
        var largest = FindLargest(parts);
        var text = Part(largest);
        if (!showSecondUnit || largest == parts.Length - 1)
            return text;
        return $"{text} {(showZero || parts[largest + 1].Count > 0 ? Part(largest + 1) : "")}";

        string Part(int i) => $"{parts[i].Count.ToString(digits, null)}{parts[i].Unit}";
    }

    private static (int Count, char Unit)[] Split(TimeSpan timeSpan)
    {
        var time = timeSpan + AlmostOneSecond;
        return [(time.Days, 'd'), (time.Hours, 'h'), (time.Minutes, 'm'), (time.Seconds, 's')];
    }

    /// <summary>Returns the index of the largest unit that is not 0, or of the seconds if all are 0.</summary>
    private static int FindLargest((int Count, char Unit)[] parts) => Math.Max(0, Array.FindIndex(parts, static part => part.Count > 0 || part.Unit == 's'));
}
