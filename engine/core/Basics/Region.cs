using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The language, country and time zone of the player's system.</summary>
public static class Region
{
    /// <summary>The country code if the locale does not contain one. No country has this code.</summary>
    public const string Unknown = "XX";

    private const int MaxNameLength = 85;

    private static (string Language, string Id) Current { get; set; } = Read();

    /// <summary>The two-letter country code in capitals, or <see cref="Unknown"/>.</summary>
    public static string Id => Current.Id;

    /// <summary>The language code of two or three lower-case letters.</summary>
    public static string Locale => Current.Language;

    /// <summary>The current difference between local time and UTC, such as +0100.</summary>
    public static string TimeZone
    {
        get
        {
            var offset = TimeZoneInfo.Local.GetUtcOffset(DateTimeOffset.UtcNow);
            return $"{(offset < TimeSpan.Zero ? "-" : "+")}{offset:hhmm}";
        }
    }

    /// <summary>Reads the system settings again. They may have changed while the program was running.</summary>
    public static void UpdateInfo()
    {
        TimeZoneInfo.ClearCachedData();
        Current = Read();
    }

    // Except on Windows, the country comes from the monetary locale: many Europeans set their system to American English but use their own currency.
    private static (string Language, string Id) Read() => (Parse(ReadLocaleName("LC_MESSAGES")).Language, Parse(ReadLocaleName("LC_MONETARY")).Id);

    // Does not use CultureInfo, because the program always runs in the invariant culture.
    private static string ReadLocaleName(string category)
    {
        if (!OperatingSystem.IsWindows())
            return new[] { "LC_ALL", category, "LANG" }
                .Select(Environment.GetEnvironmentVariable)
                .FirstOrDefault(static value => !string.IsNullOrEmpty(value)) ?? "";
        var buffer = new char[MaxNameLength];
        return new string(buffer, 0, Math.Max(0, GetUserDefaultLocaleName(buffer, buffer.Length) - 1));
    }

    // Locales look like "en_GB.UTF-8" or "sr-Latn-RS": a language, followed by an optional script, country and variants.
    private static (string Language, string Id) Parse(string locale)
    {
        var parts = locale.Split('.', '@')[0].Split('_', '-');
        return parts[0].Length is 2 or 3
            ? (parts[0].ToLowerInvariant(), parts.Skip(1).FirstOrDefault(static part => part.Length == 2)?.ToUpperInvariant() ?? Unknown)
            : ("en", Unknown);
    }

    [DllImport("kernel32.dll", CharSet = CharSet.Unicode)]
    private static extern int GetUserDefaultLocaleName([Out] char[] name, int length);
}
