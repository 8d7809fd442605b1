/*
 * Defines the device data as immutable records behind a read-only interface, so a caller that
 * keeps a record has a snapshot that later refreshes do not change.
 */
namespace Orvalis.Platform;

/// <summary>Information about the player's device for the platform's services.</summary>
public interface IPlatformDeviceInfo
{
    SystemInfo System { get; }

    RegionInfo Region { get; }

    string Model { get; }
}

public enum PlatformType
{
    Android,
    Editor,
    iOS,
    Linux,
    Mac,
    Windows,
}

public sealed record RegionInfo(string CountryCode, string LanguageCode, string TimeZoneOffset)
{
    public override string ToString() => $"RegionInfo: CountryCode={CountryCode}, LanguageCode={LanguageCode}, TimeZoneOffset={TimeZoneOffset}";
}

/// <summary>
/// Android is null on platforms without Android details, so check it before use; ToString then
/// prints nothing between its braces.
/// </summary>
public sealed record SystemInfo(PlatformType Platform, string Version, SystemAndroidInfo? Android)
{
    public override string ToString() => $"SystemInfo: Platform={Platform}, Version={Version}, Android={{ {Android} }}";
}

public sealed record SystemAndroidInfo(int APILevel, string Brand, string Device)
{
    public override string ToString() => $"SystemAndroidInfo: APILevel={APILevel}, Brand={Brand}, Device={Device}";
}
