using Engine.Phone;
using Orvalis.Platform.ApplicationEvents;

namespace Orvalis.Platform;

/// <summary>Reads the device's facts at the start, and again whenever the game comes back from the background.</summary>
internal sealed class PlatformDeviceInfo : IPlatformDeviceInfo
{
    private const string Native = "com.orvalisgroup.platform.DeviceInfo";

    private readonly PhoneClasses _phone;

    public PlatformDeviceInfo(PhoneClasses phone, PlatformApplicationEvents events)
    {
        _phone = phone;
        Refresh();
        events.ApplicationEnteredForeground += Refresh;
    }

    public SystemInfo System { get; private set; } = null!;

    public RegionInfo Region { get; private set; } = null!;

    public string Model { get; private set; } = null!;

    public override string ToString() => $"PlatformDeviceInfo: Model={Model}, Region={{ {Region} }}, System={{ {System} }}";

    private void Refresh()
    {
        System = new SystemInfo(PlatformType.Android, Ask<string>("getSystemVersion"), new SystemAndroidInfo(Ask<int>("getSystemSdkInt"), Ask<string>("getBrand"), Ask<string>("getDevice")));
        Region = new RegionInfo(Ask<string>("getRegionCode"), Ask<string>("getLanguageCode"), Ask<string>("getRegionTimezone"));
        Model = Ask<string>("getDeviceModel");
    }

    private T Ask<T>(string method) => _phone.Call<T>(Native, method);
}
