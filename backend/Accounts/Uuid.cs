namespace Taloran.Backend.Accounts;

/// <summary>Ids that others make up.</summary>
internal static class Uuid
{
    private const int Length = 36;

    /// <summary>Reads an id in the usual form. Others can be as long as somebody likes, such as with spaces around them.</summary>
    public static bool TryParse(string text, out Guid id)
    {
        id = default;
        return text.Length == Length && Guid.TryParseExact(text, "D", out id);
    }
}
