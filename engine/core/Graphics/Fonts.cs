namespace Engine.Graphics;

public enum FontWeight
{
    /// <summary>For names, numbers and all text with an outline.</summary>
    Heavy,

    /// <summary>For longer text.</summary>
    Medium,
}

/// <summary>The game's typeface, which is loaded when it is first needed, and the fallback for characters that it lacks.</summary>
public static class Fonts
{
    private static readonly Lazy<Font>[] Weights = [Read(FontWeight.Heavy), Read(FontWeight.Medium)];

    public static Font Of(FontWeight weight) => Weights[(int)weight].Value;

    /// <summary>
    /// Returns a font that has the character: the given font if possible, otherwise a font of the player's system. Returns null if
    /// there is none.
    /// </summary>
    public static Font? FindFor(int character, Font font) =>
        font.GetGlyph(character) != 0 ? font : character < 0x80 ? null : SystemFonts.Find(character, heavy: font == Of(FontWeight.Heavy));

    /// <summary>Returns the font for a letter and its accents. They only fit together if they are from the same font.</summary>
    internal static Font FindForAll(ReadOnlySpan<int> characters, Font font)
    {
        foreach (var character in characters)
        {
            if (FindFor(character, font) is { } fitting && fitting.Has(characters))
                return fitting;
        }
        return FindFor(characters[0], font) ?? font;
    }

    private static Lazy<Font> Read(FontWeight weight)
    {
        var name = $"TaloranRound-{weight}";
        return new Lazy<Font>(() => new Font(Path.Combine(ContentFolder.Path, "fonts", name + ".ttf")));
    }
}
