namespace Qel;

/// <summary>Converts between UTC dates and Unix time.</summary>
public static class DateTimeExtensions
{
    /// <summary>Returns the Unix time in milliseconds. Does not convert between time zones, so the date must be in UTC.</summary>
    public static long ToMillis(this DateTime time) => (time.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerMillisecond;

    public static long ToEpoch(this DateTime time) => time.ToMillis() / 1000;

    public static DateTime FromEpoch(long seconds) => DateTime.UnixEpoch.AddSeconds(seconds);
}
