namespace Engine.Graphics;

public enum FontWeight
{
    /// <summary>For names, numbers and everything with an outline.</summary>
    Heavy,

    /// <summary>For running text.</summary>
    Medium,
}

/// <summary>The game's typeface, read when the first text needs it, and what stands in for letters that it lacks.</summary>
public static class Fonts
{
    private static readonly Lazy<Font>[] Weights = [Read(FontWeight.Heavy), Read(FontWeight.Medium)];

    public static Font Of(FontWeight weight) => Weights[(int)weight].Value;

    /// <summary>The font that shows a character in a text of another font: that one, one of the system's, or null.</summary>
    public static Font? FindFor(int character, Font font) =>
        font.GetGlyph(character) != 0 ? font : character < 0x80 ? null : SystemFonts.Find(character, heavy: font == Of(FontWeight.Heavy));

    /// <summary>The font for a letter with its accents, which only fit together when they come from one.</summary>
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
