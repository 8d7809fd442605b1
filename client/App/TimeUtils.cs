namespace Taloran.Client.App;

/// <summary>Tells spans of time in the short forms that screens have room for.</summary>
public static class TimeUtils
{
    // Who reads "1 s" has that second still before him.
    private static readonly TimeSpan AlmostOneSecond = TimeSpan.FromMilliseconds(999);

    /// <summary>The two largest units in two digits each, the second one only where it is not 0: "05m 03s".</summary>
    public static string FormatTimeSpanShorterFixedSize(TimeSpan timeSpan)
    {
        var time = timeSpan + AlmostOneSecond;
        if (time.TotalMinutes < 1)
            return $"{time.Seconds:00}s";
        if (time.TotalHours < 1)
            return $"{time.Minutes:00}m {Further(time.Seconds, 's')}";
        if (time.TotalDays < 1)
            return $"{time.Hours:00}h {Further(time.Minutes, 'm')}";
        return $"{time.Days:00}d {Further(time.Hours, 'h')}";
    }

    private static string Further(int count, char unit) => count == 0 ? "" : $"{count:00}{unit}";
}
