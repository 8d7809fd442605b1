using System.Globalization;
using System.Text;

namespace Taloran.Shared.Util;

/// <summary>Validates the names that players choose.</summary>
public static class PlayerName
{
    /// <summary>The name of players who have not chosen one.</summary>
    public const string Default = "Commander";

    private const int MinLength = 3;
    private const int MaxLength = 15;

    // From this code point on, scripts may need joiners: invisible characters between letters.
    private const int FirstScriptWithJoiners = 0x0600;

    // Unicode classifies these characters as letters or marks, but fonts do not show them.
    private static readonly int[] InvisibleLetters = [0x115f, 0x1160, 0x17b4, 0x17b5, 0x3164, 0xffa0];

    /// <summary>
    /// Whether players can use a name. Its length must be valid, and others must be able to read it. It must not contain anything
    /// that changes how the surrounding text is displayed, such as bidirectional marks.
    /// </summary>
    public static bool IsValid(string? name) => GetError(name) == null;

    /// <summary>Returns a message for the player about what is wrong with a name, or null if it is valid.</summary>
    public static string? GetError(string? name)
    {
        // Spaces at either end are invisible, so they do not count towards the minimum.
        if (name?.Trim() is not { Length: >= MinLength })
            return $"Too short: use at least {MinLength} characters.";
        if (name.Length > MaxLength)
            return $"Too long: use at most {MaxLength} characters.";
        return IsReadable(name) ? null : "Others can't read this name: use letters and digits.";
    }

    private static bool IsReadable(string name)
    {
        var hasLetter = false;
        var previous = default(Rune);
        foreach (var rune in name.EnumerateRunes())
        {
            if (IsJoiner(rune) ? previous.Value < FirstScriptWithJoiners || IsJoiner(previous) : !IsVisible(rune))
                return false;
            hasLetter |= Rune.IsLetterOrDigit(rune);
            previous = rune;
        }
        return hasLetter && !IsJoiner(previous);
    }

    private static bool IsJoiner(Rune rune) => rune.Value is 0x200c or 0x200d;

    private static bool IsVisible(Rune rune) => rune != Rune.ReplacementChar && !InvisibleLetters.Contains(rune.Value) && Rune.GetUnicodeCategory(rune) is not
        (UnicodeCategory.Control or UnicodeCategory.Format or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator
        or UnicodeCategory.PrivateUse or UnicodeCategory.OtherNotAssigned);
}
