using System.Collections.Concurrent;
using System.Numerics;

namespace Engine.Graphics;

/// <summary>Font fallback: searches the fonts of the player's system for characters that the game's typeface lacks.</summary>
internal static class SystemFonts
{
    private static readonly Lazy<Candidate[]> Candidates = new(FindFiles);
    private static readonly ConcurrentDictionary<(int Character, bool Heavy), Font?> Cache = new();

    /// <summary>Returns an installed font that has the character, or null if there is none.</summary>
    /// <param name="heavy">Whether bold fonts are preferred.</param>
    public static Font? Find(int character, bool heavy) => Cache.GetOrAdd((character, heavy), static wanted =>
        Candidates.Value.OrderBy(c => c.StylePenalty + (c.IsBold == wanted.Heavy ? 0 : 1)).FirstOrDefault(c => c.Has(wanted.Character))?.Font);

    private static Candidate[] FindFiles()
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        string[] folders = OperatingSystem.IsLinux()
            ? ["/usr/share/fonts", "/usr/local/share/fonts", Path.Combine(home, ".fonts"), Path.Combine(home, ".local/share/fonts")]
            : [Environment.GetFolderPath(Environment.SpecialFolder.Fonts), "/System/Library/Fonts", "/Library/Fonts"];
        var options = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        return
        [
            .. folders.Where(Directory.Exists)
                .SelectMany(folder => Directory.EnumerateFiles(folder, "*.*", options))
                .Where(static path => Path.GetExtension(path).ToLowerInvariant() is ".ttf" or ".otf" or ".ttc")
                // The "Last Resort" font has a placeholder for every character, so it would always match.
                .Where(static path => !Path.GetFileName(path).StartsWith("LastResort", StringComparison.OrdinalIgnoreCase))
                .Order(StringComparer.Ordinal)
                .Select(static path => new Candidate(path)),
        ];
    }

    private sealed class Candidate(string path)
    {
        // Fonts with these words in their path are only used if there is no better one.
        private static readonly string[] UnwantedStyles = ["Mono", "Serif", "Italic", "Oblique", "Condensed", "Light", "Thin"];

        private readonly Lazy<Font?> _font = new(() => Read(path));

        public bool IsBold { get; } = path.Contains("Bold", StringComparison.OrdinalIgnoreCase);

        public int StylePenalty { get; } = 2 * UnwantedStyles.Count(word => path.Contains(word, StringComparison.OrdinalIgnoreCase));

        public Font? Font => _font.Value;

        /// <summary>Whether the font can show a character. Some fonts only have an empty glyph for it.</summary>
        public bool Has(int character)
        {
            List<(Vector2, Vector2)> lines = [];
            if (Font?.GetGlyph(character) is > 0 and var glyph)
                Font.CollectOutline(glyph, 20, lines);
            return lines.Count > 0;
        }

        /// <summary>Returns null if the file is unreadable. Players can have any kind of file in these folders.</summary>
        private static Font? Read(string path)
        {
            try
            {
                return new Font(path);
            }
            catch (Exception)
            {
                return null;
            }
        }
    }
}
