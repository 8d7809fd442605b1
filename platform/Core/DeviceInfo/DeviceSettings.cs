/*
 * Collects hardware and system values into a single analytics event, in which each value is text.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using Engine;

namespace Orvalis.Platform;

/// <summary>Tells analytics what the game runs on.</summary>
internal static class DeviceSettings
{
    /// <summary>
    /// 1,048,576 bytes. The division drops the remainder, so 1,572,864 bytes are reported as 1.
    /// </summary>
    private const long Megabyte = 1 << 20;

    /// <summary>
    /// Without Android data both parts of androidDeviceGroupName are null, which leaves a single
    /// space.
    /// </summary>
    public static void Send(EngineHost host, IPlatformDeviceInfo device, Analytics.IAnalytics analytics) => analytics.SendEvent("DeviceSettings", new Dictionary<string, string>
    {
        ["deviceModel"] = device.Model,
        ["operatingSystem"] = RuntimeInformation.OSDescription,
        ["systemMemorySize"] = Write(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte),
        ["processorCount"] = Write(Environment.ProcessorCount),
        ["processorType"] = RuntimeInformation.ProcessArchitecture.ToString(),
        ["graphicsDeviceName"] = host.Display.GraphicsCard,
        ["screenDPI"] = Write(host.Display.DotsPerInch),
        ["screenHeight"] = Write(host.Display.Size.Y),
        ["screenWidth"] = Write(host.Display.Size.X),
        ["androidDeviceGroupName"] = $"{device.System.Android?.Brand} {device.System.Android?.Device}",
    });

    /// <summary>
    /// Uses the invariant culture so that a fraction is written as 1.5 on all devices, not as 1,5
    /// where the player's language uses a comma.
    /// </summary>
    private static string Write(IFormattable number) => number.ToString(null, CultureInfo.InvariantCulture);
}
