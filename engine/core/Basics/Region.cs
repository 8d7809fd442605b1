using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The system's locale: the part of the world for which this machine is set up.</summary>
public static class Region
{
    /// <summary>The code that no country has, for machines whose locale names none.</summary>
    public const string Unknown = "XX";

    private const int MaxNameLength = 85;

    private static (string Language, string Id) Current { get; set; } = Read();

    /// <summary>The country's code of two capital letters, or <see cref="Unknown"/>.</summary>
    public static string Id => Current.Id;

    /// <summary>The language's code of two or three small letters.</summary>
    public static string Locale => Current.Language;

    /// <summary>How far local time is ahead of UTC now, such as +0100.</summary>
    public static string TimeZone
    {
        get
        {
            var offset = TimeZoneInfo.Local.GetUtcOffset(DateTimeOffset.UtcNow);
            return $"{(offset < TimeSpan.Zero ? "-" : "+")}{offset:hhmm}";
        }
    }

    /// <summary>Asks the system anew, which may have been set up otherwise since the program began.</summary>
    public static void UpdateInfo()
    {
        TimeZoneInfo.ClearCachedData();
        Current = Read();
    }

    // Many Europeans keep their system in American English and only count in euros.
    private static (string Language, string Id) Read() => (Parse(ReadLocaleName("LC_MESSAGES")).Language, Parse(ReadLocaleName("LC_MONETARY")).Id);

    // The program itself runs without cultures, so that numbers look the same everywhere.
    private static string ReadLocaleName(string category)
    {
        if (!OperatingSystem.IsWindows())
            return new[] { "LC_ALL", category, "LANG" }.Select(Environment.GetEnvironmentVariable).FirstOrDefault(static value => !string.IsNullOrEmpty(value)) ?? "";
        var buffer = new char[MaxNameLength];
        return new string(buffer, 0, Math.Max(0, GetUserDefaultLocaleName(buffer, buffer.Length) - 1));
    }

    // A locale reads like "en_GB.UTF-8" or "sr-Latn-RS": first the language, then its script, the country and variants, as far as they matter.
    private static (string Language, string Id) Parse(string locale)
    {
        var parts = locale.Split('.', '@')[0].Split('_', '-');
        return parts[0].Length is 2 or 3 ? (parts[0].ToLowerInvariant(), parts.Skip(1).FirstOrDefault(static part => part.Length == 2)?.ToUpperInvariant() ?? Unknown) : ("en", Unknown);
    }

    [DllImport("kernel32.dll", CharSet = CharSet.Unicode)]
    private static extern int GetUserDefaultLocaleName([Out] char[] name, int length);
}
