using System.Text.RegularExpressions;

namespace Orvalis.Platform.Utilities;

public static partial class UUIDValidator
{
    /// <summary>Whether the string is a UUID in the usual form with 36 characters, without braces.</summary>
    public static bool IsValidUUID(string? accountId) => accountId != null && Pattern.IsMatch(accountId);

    [GeneratedRegex(@"\A[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}\z")]
    private static partial Regex Pattern { get; }
}
