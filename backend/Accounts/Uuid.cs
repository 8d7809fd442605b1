namespace Taloran.Backend.Accounts;

/// <summary>Parses ids that clients send.</summary>
internal static class Uuid
{
    private const int Length = 36;

    /// <summary>Parses an id of 36 characters, including the hyphens.</summary>
    public static bool TryParse(string text, out Guid id)
    {
        id = default;
        return text.Length == Length && Guid.TryParseExact(text, "D", out id);
    }
}
