using Engine;

namespace Qel;

/// <summary>What the player's device is.</summary>
public static class DeviceInfo
{
    private const string Retriever = "com.qel.libs.core.DeviceInfoRetriever";

    public static string Model => Ask<string>("getDeviceModel");

    public static string SystemVersion => Ask<string>("getSystemVersion");

    /// <summary>Whether its owner has taken the rights that the maker keeps to himself.</summary>
    public static bool Smart => Ask<bool>("isRooted");

    /// <summary>The level of the phone system's abilities.</summary>
    public static int SystemSdkInt => Ask<int>("getSystemSdkInt");

    private static T Ask<T>(string method) => EngineHost.Current!.Phone.Call<T>(Retriever, method);
}
