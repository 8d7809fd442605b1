using System.Text.RegularExpressions;

namespace Orvalis.Platform.Utilities;

public static partial class UUIDValidator
{
    /// <summary>Whether the text is a UUID in its plain form of 36 characters.</summary>
    public static bool IsValidUUID(string? accountId) => accountId != null && Pattern.IsMatch(accountId);

    [GeneratedRegex(@"\A[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}\z")]
    private static partial Regex Pattern { get; }
}
