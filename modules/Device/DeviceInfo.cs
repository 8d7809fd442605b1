using System.Runtime.InteropServices;
using Engine;

namespace Qel.Modules.Device;

/// <summary>What the operating system tells about the machine and its place in the world.</summary>
public sealed class DeviceInfo(EngineHost host)
{
    private readonly (string Language, string Region) _locale = ReadLocale();

    public string getDeviceName() => Environment.MachineName;

    public string getDeviceModel() => $"{RuntimeInformation.OSArchitecture} desktop";

    public string getBrand() => "desktop";

    public string getDevice() => RuntimeInformation.RuntimeIdentifier;

    public string getSystemVersion() => RuntimeInformation.OSDescription;

    /// <summary>The phone system whose abilities the game may rely on.</summary>
    public int getSystemSdkInt() => 34;

    public string getRegionCode() => _locale.Region;

    public string getLanguageCode() => _locale.Language;

    public string getRegionTimezone()
    {
        var offset = TimeZoneInfo.Local.GetUtcOffset(host.Settings.Clock.GetUtcNow());
        return $"{(offset < TimeSpan.Zero ? "-" : "+")}{offset:hhmm}";
    }

    public bool isRooted() => false;

    /// <summary>When the machine was started, in milliseconds since 1970 by its own clock: it moves when somebody sets that clock.</summary>
    public long getSystemBootTime() => Uptime.BootTime(host.Settings.Clock).ToUnixTimeMilliseconds();

    private static (string Language, string Region) ReadLocale()
    {
        // The program itself runs without cultures, so that numbers look the same everywhere.
        var name = new[] { "LC_ALL", "LC_MESSAGES", "LANG" }.Select(Environment.GetEnvironmentVariable).FirstOrDefault(static value => !string.IsNullOrEmpty(value));
        if (OperatingSystem.IsWindows())
        {
            var buffer = new char[85];
            name = new string(buffer, 0, Math.Max(0, GetUserDefaultLocaleName(buffer, buffer.Length) - 1));
        }
        var parts = (name ?? "").Split('.', '@')[0].Split('_', '-');
        return parts is [{ Length: 2 } language, .., { Length: 2 } region] ? (language.ToLowerInvariant(), region.ToUpperInvariant()) : ("en", "US");
    }

    [DllImport("kernel32.dll", CharSet = CharSet.Unicode)]
    private static extern int GetUserDefaultLocaleName([Out] char[] name, int length);
}
