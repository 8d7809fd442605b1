namespace Taloran.Backend.Accounts;

/// <summary>Parses ids that clients send.</summary>
internal static class Uuid
{
    private const int Length = 36;

    /// <summary>Parses an id in the usual format. Other formats allow strings of any length, for example with spaces around the id.</summary>
    public static bool TryParse(string text, out Guid id)
    {
        id = default;
        return text.Length == Length && Guid.TryParseExact(text, "D", out id);
    }
}
