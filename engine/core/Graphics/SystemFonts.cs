using System.Collections.Concurrent;
using System.Numerics;

namespace Engine.Graphics;

/// <summary>Font fallback: finds letters that the game's own typeface lacks among the fonts of the player's system.</summary>
internal static class SystemFonts
{
    private static readonly Lazy<Candidate[]> Candidates = new(FindFiles);
    private static readonly ConcurrentDictionary<(int Character, bool Heavy), Font?> Cache = new();

    /// <summary>A font that has a character, or null when the system has none.</summary>
    /// <param name="heavy">Whether strong letters are preferred.</param>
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
                // Has a framed box for every character that there is, and hid what no other font shows.
                .Where(static path => !Path.GetFileName(path).StartsWith("LastResort", StringComparison.OrdinalIgnoreCase))
                .Order(StringComparer.Ordinal)
                .Select(static path => new Candidate(path)),
        ];
    }

    private sealed class Candidate(string path)
    {
        // What runs through a whole name in another style would stand out more than a wrong weight.
        private static readonly string[] UnwantedStyles = ["Mono", "Serif", "Italic", "Oblique", "Condensed", "Light", "Thin"];

        private readonly Lazy<Font?> _font = new(() => Read(path));

        public bool IsBold { get; } = path.Contains("Bold", StringComparison.OrdinalIgnoreCase);

        public int StylePenalty { get; } = 2 * UnwantedStyles.Count(word => path.Contains(word, StringComparison.OrdinalIgnoreCase));

        public Font? Font => _font.Value;

        /// <summary>Whether the font shows a character: some only claim to have it.</summary>
        public bool Has(int character)
        {
            List<(Vector2, Vector2)> lines = [];
            if (Font?.GetGlyph(character) is > 0 and var glyph)
                Font.CollectOutline(glyph, 20, lines);
            return lines.Count > 0;
        }

        /// <summary>Nobody knows what lies in the folders of a player: a file that cannot be read is no font.</summary>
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
