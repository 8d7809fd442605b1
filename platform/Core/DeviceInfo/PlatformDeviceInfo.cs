/*
 * Fills its three properties from a native class on the phone. The constructor and the foreground
 * event both go through Refresh, which replaces the records instead of changing them.
 */
using Engine.Phone;
using Orvalis.Platform.ApplicationEvents;

namespace Orvalis.Platform;

/// <summary>Reads the device information at the start, and again whenever the game returns to the foreground.</summary>
internal sealed class PlatformDeviceInfo : IPlatformDeviceInfo
{
    private const string Native = "com.orvalisgroup.platform.DeviceInfo";

    private readonly PhoneClasses _phone;

    public PlatformDeviceInfo(PhoneClasses phone, PlatformApplicationEvents events)
    {
        _phone = phone;
        // Reads once before subscribing, so that the properties declared with null! have values
        // when the constructor returns.
        Refresh();
        events.ApplicationEnteredForeground += Refresh;
    }

    public SystemInfo System { get; private set; } = null!;

    public RegionInfo Region { get; private set; } = null!;

    public string Model { get; private set; } = null!;

    public override string ToString() => $"PlatformDeviceInfo: Model={Model}, Region={{ {Region} }}, System={{ {System} }}";

    /// <summary>
    /// Runs on the thread that raises the foreground event, which need not be the main thread.
    /// </summary>
    private void Refresh()
    {
        System = new SystemInfo(
            PlatformType.Android,
            Read<string>("getSystemVersion"),
            new SystemAndroidInfo(Read<int>("getSystemSdkInt"), Read<string>("getBrand"), Read<string>("getDevice")));
        Region = new RegionInfo(Read<string>("getRegionCode"), Read<string>("getLanguageCode"), Read<string>("getRegionTimezone"));
        Model = Read<string>("getDeviceModel");
    }

    /// <summary>
    /// The method name and T must match the native class. The compiler checks neither, so a renamed
    /// native method only shows up at run time.
    /// </summary>
    private T Read<T>(string method) => _phone.Call<T>(Native, method);
}
