using System.Globalization;

namespace Orvalis.Platform.Utilities;

public static class DateExtensions
{
    /// <summary>Formats the time in UTC, to the second.</summary>
    public static string ToISO8601String(this DateTime date) => date.ToUniversalTime().ToString(PlatformConstants.ISODateFormat, CultureInfo.InvariantCulture);

    public static string ToISO8601String(this DateTimeOffset date) => date.UtcDateTime.ToISO8601String();

    /// <summary>Returns the Unix time in milliseconds, with fractions. Assumes UTC, even for a local time.</summary>
    public static double Timestamp(this DateTime date) => (date - DateTime.UnixEpoch).TotalMilliseconds;
}
