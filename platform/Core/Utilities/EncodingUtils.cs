using System.Text;

namespace Orvalis.Platform.Utilities;

/// <summary>Converts text to Base64 and back. Null and empty text both become null.</summary>
public static class EncodingUtils
{
    public static string? ToBase64(this Encoding encoding, string? content) =>
        string.IsNullOrEmpty(content) ? null : Convert.ToBase64String(encoding.GetBytes(content));

    /// <exception cref="FormatException">The text is not in Base64.</exception>
    public static string? FromBase64(this Encoding encoding, string? content) =>
        string.IsNullOrEmpty(content) ? null : encoding.GetString(Convert.FromBase64String(content));
}

public static class Enums
{
    public static IReadOnlyList<T> AllValues<T>() where T : struct, Enum => Enum.GetValues<T>();
}
