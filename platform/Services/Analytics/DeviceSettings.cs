/*
 * Collects hardware, graphics and screen facts into one flat map of strings and reports them as a
 * single "DeviceSettings" event. Send reads the values from the host, the runtime and the device
 * information, and turns them into text with Supports for graphics features and Format for
 * numbers. The finished map goes through the Report extension, which passes it to analytics.
 * PlatformAnalytics.Create calls Send as soon as it has chosen an analytics object.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using Engine;
using Engine.Graphics;
using Qel.Modules.Device;

namespace Orvalis.Platform;

/// <summary>Sends information about the device to analytics.</summary>
internal static class DeviceSettings
{
    /// <summary>
    /// 1 &lt;&lt; 20 is 1,048,576 bytes. Send divides whole numbers by it, so the result is rounded
    /// down: 3,999,999,999 bytes become 3814.
    /// </summary>
    private const long Megabyte = 1 << 20;

    /// <summary>
    /// The whole map is built before Report runs, so an exception from reading a value reaches the
    /// caller instead of being logged by Report. Where the system has no Android information, the
    /// device group name is just the space between its two empty halves.
    /// </summary>
    public static void Send(EngineHost host, IPlatformDeviceInfo device, Analytics.IAnalytics analytics)
    {
        var (display, graphics) = (host.Display, host.Display.Graphics.Value);
        // Gives "True" or "False" with a capital letter, as bool.ToString does, unlike the
        // lower-case flags in the "ChangeAccountId" event.
        string Supports(GraphicsFeature feature) => graphics.Features.Contains(feature).ToString();
        analytics.Report("DeviceSettings", new Dictionary<string, string>
        {
            ["deviceModel"] = device.Model,
            ["operatingSystem"] = RuntimeInformation.OSDescription,
            ["systemMemorySize"] = Format(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte),
            ["processorCount"] = Format(Environment.ProcessorCount),
            ["processorFrequency"] = Format(Processor.Frequency),
            ["processorType"] = Processor.Name,
            ["supportsInstancing"] = Supports(GraphicsFeature.Instancing),
            ["supportsShadows"] = Supports(GraphicsFeature.Shadows),
            ["graphicsDeviceType"] = graphics.Api,
            ["graphicsDeviceName"] = display.GraphicsCard,
            ["graphicsDeviceVendor"] = graphics.Vendor,
            ["graphicsDeviceVersion"] = graphics.Version,
            ["graphicsMemorySize"] = Format(graphics.Memory),
            // Rendering is single-threaded.
            ["graphicsMultiThreaded"] = false.ToString(),
            ["graphicsShaderLevel"] = Format(graphics.ShaderLevel),
            ["maxTextureSize"] = Format(graphics.MaxTextureSize),
            ["maxCubemapSize"] = Format(graphics.MaxCubemapSize),
            ["screenDPI"] = Format(display.DotsPerInch),
            ["screenHeight"] = Format(display.Size.Y),
            ["screenWidth"] = Format(display.Size.X),
            ["supports2DArrayTextures"] = Supports(GraphicsFeature.Texture2DArray),
            ["supports3DRenderTextures"] = Supports(GraphicsFeature.RenderTexture3D),
            ["supports3DTextures"] = Supports(GraphicsFeature.Texture3D),
            ["supportedRenderTargetCount"] = Format(graphics.RenderTargets),
            ["supportsComputeShaders"] = Supports(GraphicsFeature.ComputeShaders),
            ["supportsCubemapArrayTextures"] = Supports(GraphicsFeature.CubemapArray),
            ["supportsSeparatedRenderTargetsBlend"] = Supports(GraphicsFeature.SeparateBlending),
            ["supportsSetConstantBuffer"] = Supports(GraphicsFeature.ConstantBuffers),
            ["supportedTextureFormat"] = string.Join(',', graphics.TextureFormats),
            ["supportedRenderTextureFormat"] = string.Join(',', graphics.RenderTextureFormats),
            ["androidDeviceGroupName"] = $"{device.System.Android?.Brand} {device.System.Android?.Device}",
        });
    }

    /// <summary>
    /// Takes IFormattable so that one helper serves whole and fractional numbers. The invariant
    /// culture keeps the text the same on every device: 1.5 is "1.5", not "1,5".
    /// </summary>
    private static string Format(IFormattable number) => number.ToString(null, CultureInfo.InvariantCulture);
}
