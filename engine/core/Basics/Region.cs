using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The system's locale: the part of the world for which this machine is set up.</summary>
public static class Region
{
    private const int MaxNameLength = 85;

    private static (string Language, string Id) Own { get; set; } = Read();

    /// <summary>The region's code of two capital letters.</summary>
    public static string Id => Own.Id;

    /// <summary>The language's code of two small letters.</summary>
    public static string Locale => Own.Language;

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
        Own = Read();
    }

    private static (string Language, string Id) Read()
    {
        // The program itself runs without cultures, so that numbers look the same everywhere.
        var name = new[] { "LC_ALL", "LC_MESSAGES", "LANG" }.Select(Environment.GetEnvironmentVariable).FirstOrDefault(static value => !string.IsNullOrEmpty(value));
        if (OperatingSystem.IsWindows())
        {
            var buffer = new char[MaxNameLength];
            name = new string(buffer, 0, Math.Max(0, GetUserDefaultLocaleName(buffer, buffer.Length) - 1));
        }
        // A locale reads like "en_GB.UTF-8" or "en-GB"; plain ones name no region.
        var parts = (name ?? "").Split('.', '@')[0].Split('_', '-');
        return parts is [{ Length: 2 } language, .., { Length: 2 } region] ? (language.ToLowerInvariant(), region.ToUpperInvariant()) : ("en", "US");
    }

    [DllImport("kernel32.dll", CharSet = CharSet.Unicode)]
    private static extern int GetUserDefaultLocaleName([Out] char[] name, int length);
}
