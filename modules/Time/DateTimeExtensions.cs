namespace Qel;

/// <summary>Converts between times and the seconds and milliseconds since 1970.</summary>
public static class DateTimeExtensions
{
    /// <summary>Returns the milliseconds since 1970, without converting between time zones.</summary>
    public static long ToMillis(this DateTime time) => (time.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerMillisecond;

    public static long ToEpoch(this DateTime time) => time.ToMillis() / 1000;

    public static DateTime FromEpoch(long seconds) => DateTime.UnixEpoch.AddSeconds(seconds);
}
