using System.Globalization;

namespace Orvalis.Platform.Utilities;

public static class DateExtensions
{
    private const string ISODateFormat = "yyyy-MM-ddTHH:mm:ss'Z'";

    /// <summary>The time in UTC, to the second.</summary>
    public static string ToISO8601String(this DateTime date) => date.ToUniversalTime().ToString(ISODateFormat, CultureInfo.InvariantCulture);

    public static string ToISO8601String(this DateTimeOffset date) => date.UtcDateTime.ToISO8601String();
}
