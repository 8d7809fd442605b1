using System.Runtime.InteropServices;
using Engine;

namespace Qel.Modules.Device;

/// <summary>Information from the operating system about the computer and its region.</summary>
public sealed class MachineInfo
{
    public string getDeviceName() => Environment.MachineName;

    public string getDeviceModel() => $"{RuntimeInformation.OSArchitecture} desktop";

    public string getBrand() => "desktop";

    public string getDevice() => RuntimeInformation.RuntimeIdentifier;

    public string getSystemVersion() => RuntimeInformation.OSDescription;

    /// <summary>The Android API level that this desktop reports so that the game may use the features of that level.</summary>
    public int getSystemSdkInt() => 34;

    public string getRegionCode() => Region.Id;

    public string getLanguageCode() => Region.Locale;

    public string getRegionTimezone() => Region.TimeZone;

    public bool isRooted() => false;
}
