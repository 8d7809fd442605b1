using Engine;

namespace Qel;

/// <summary>Information about the player's device.</summary>
public static class DeviceInfo
{
    private const string Retriever = "com.qel.libs.core.DeviceInfoRetriever";

    public static string Model => Call<string>("getDeviceModel");

    public static string SystemVersion => Call<string>("getSystemVersion");

    /// <summary>Whether the device is rooted.</summary>
    public static bool Smart => Call<bool>("isRooted");

    /// <summary>The API level of the phone's operating system.</summary>
    public static int SystemSdkInt => Call<int>("getSystemSdkInt");

    private static T Call<T>(string method) => EngineHost.Current!.Phone.Call<T>(Retriever, method);
}
