using System.Globalization;
using HarfBuzzSharp;

namespace Engine.Graphics;

/// <summary>
/// Bidirectional text: Hebrew and Arabic are written from right to left, except for the numbers and foreign words in them. This is a
/// simplified version of the Unicode algorithm (UAX #9). It ignores the control characters that change the direction.
/// </summary>
internal static class BidirectionalText
{
    /// <summary>
    /// Finds the embedding level of each character. Level 1 is written from right to left. Levels 0 and 2 are written from left to
    /// right; level 2 is for numbers and foreign words within text of level 1.
    /// </summary>
    /// <returns>The level of the whole text, which depends on its first letter.</returns>
    public static int FindLevels(ReadOnlySpan<int> text, Span<int> levels)
    {
        var baseLevel = 0;
        foreach (var character in text)
        {
            if (!IsLetter(character))
                continue;
            baseLevel = GetDirection(character);
            break;
        }
        var direction = baseLevel;
        for (var i = 0; i < text.Length; i++)
        {
            if (i > 0 && TextShaper.IsMark(text[i]))
            {
                levels[i] = levels[i - 1];
            }
            else if (IsNumber(text, i))
            {
                levels[i] = 2 * Math.Max(baseLevel, direction);
            }
            else
            {
                direction = IsLetter(text[i]) ? GetDirection(text[i]) : ResolveNeutral(text, i, levels, direction, baseLevel);
                levels[i] = direction == 1 ? 1 : 2 * baseLevel;
            }
        }
        return baseLevel;
    }

    /// <summary>Puts the glyphs of a line in display order.</summary>
    public static void Reorder(Span<TextLayout.PositionedGlyph> line)
    {
        for (var level = 2; level > 0; level--)
        {
            for (var i = 0; i < line.Length; i++)
            {
                var first = i;
                while (i < line.Length && line[i].Level >= level)
                    i++;
                line[first..i].Reverse();
            }
        }
    }

    /// <summary>
    /// Returns the direction of a character that is not a letter. If the text on both sides has the same direction, the character has it
    /// too. Otherwise, it has the direction of the whole text. A closing bracket has the direction of the last opening bracket before it.
    /// </summary>
    private static int ResolveNeutral(ReadOnlySpan<int> text, int at, ReadOnlySpan<int> levels, int before, int baseLevel)
    {
        if (CharUnicodeInfo.GetUnicodeCategory(text[at]) == UnicodeCategory.ClosePunctuation
            && text[..at].LastIndexOf(UnicodeFunctions.Default.GetMirroring(text[at])) is >= 0 and var opening)
            return levels[opening] % 2;
        for (var i = at + 1; i < text.Length && before != baseLevel; i++)
        {
            if (IsNumber(text, i) || IsLetter(text[i]) && GetDirection(text[i]) == before)
                return before;
            if (IsLetter(text[i]))
                break;
        }
        return baseLevel;
    }

    private static int GetDirection(int character) => UnicodeFunctions.Default.GetScript(character).HorizontalDirection == Direction.RightToLeft ? 1 : 0;

    private static bool IsLetter(int character) => CharUnicodeInfo.GetUnicodeCategory(character) <= UnicodeCategory.OtherLetter;

    /// <summary>Whether a character is part of a number. This includes the comma in "1,250".</summary>
    private static bool IsNumber(ReadOnlySpan<int> text, int at) =>
        IsDigit(text, at) || text[at] is >= '+' and <= '/' or ':' && IsDigit(text, at - 1) && IsDigit(text, at + 1);

    private static bool IsDigit(ReadOnlySpan<int> text, int at) =>
        at >= 0 && at < text.Length && CharUnicodeInfo.GetUnicodeCategory(text[at]) == UnicodeCategory.DecimalDigitNumber;
}
