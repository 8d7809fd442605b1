using Engine;

namespace Qel;

/// <summary>Facts about the player's device.</summary>
public static class DeviceInfo
{
    private const string Retriever = "com.qel.libs.core.DeviceInfoRetriever";

    public static string Model => Ask<string>("getDeviceModel");

    public static string SystemVersion => Ask<string>("getSystemVersion");

    /// <summary>Whether the device is rooted.</summary>
    public static bool Smart => Ask<bool>("isRooted");

    /// <summary>The API level of the phone's system.</summary>
    public static int SystemSdkInt => Ask<int>("getSystemSdkInt");

    private static T Ask<T>(string method) => EngineHost.Current!.Phone.Call<T>(Retriever, method);
}
