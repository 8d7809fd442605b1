using System.Globalization;
using System.Runtime.InteropServices;
using Engine;
using Engine.Graphics;
using Qel.Modules.Device;

namespace Orvalis.Platform;

/// <summary>The device's facts for analytics.</summary>
internal static class DeviceSettings
{
    private const long Megabyte = 1 << 20;

    public static void Send(EngineHost host, IPlatformDeviceInfo device, Analytics.IAnalytics analytics)
    {
        var (display, graphics) = (host.Display, host.Display.Graphics.Value);
        string Can(GraphicsFeature feature) => graphics.Features.Contains(feature).ToString();
        analytics.Report("DeviceSettings", new Dictionary<string, string>
        {
            ["deviceModel"] = device.Model,
            ["operatingSystem"] = RuntimeInformation.OSDescription,
            ["systemMemorySize"] = Write(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / Megabyte),
            ["processorCount"] = Write(Environment.ProcessorCount),
            ["processorFrequency"] = Write(Processor.Frequency),
            ["processorType"] = Processor.Name,
            ["supportsInstancing"] = Can(GraphicsFeature.Instancing),
            ["supportsShadows"] = Can(GraphicsFeature.Shadows),
            ["graphicsDeviceType"] = graphics.Api,
            ["graphicsDeviceName"] = display.GraphicsCard,
            ["graphicsDeviceVendor"] = graphics.Vendor,
            ["graphicsDeviceVersion"] = graphics.Version,
            ["graphicsMemorySize"] = Write(graphics.Memory),
            // Rendering is single-threaded.
            ["graphicsMultiThreaded"] = false.ToString(),
            ["graphicsShaderLevel"] = Write(graphics.ShaderLevel),
            ["maxTextureSize"] = Write(graphics.MaxTextureSize),
            ["maxCubemapSize"] = Write(graphics.MaxCubemapSize),
            ["screenDPI"] = Write(display.DotsPerInch),
            ["screenHeight"] = Write(display.Size.Y),
            ["screenWidth"] = Write(display.Size.X),
            ["supports2DArrayTextures"] = Can(GraphicsFeature.Texture2DArray),
            ["supports3DRenderTextures"] = Can(GraphicsFeature.RenderTexture3D),
            ["supports3DTextures"] = Can(GraphicsFeature.Texture3D),
            ["supportedRenderTargetCount"] = Write(graphics.RenderTargets),
            ["supportsComputeShaders"] = Can(GraphicsFeature.ComputeShaders),
            ["supportsCubemapArrayTextures"] = Can(GraphicsFeature.CubemapArray),
            ["supportsSeparatedRenderTargetsBlend"] = Can(GraphicsFeature.SeparateBlending),
            ["supportsSetConstantBuffer"] = Can(GraphicsFeature.ConstantBuffers),
            ["supportedTextureFormat"] = string.Join(',', graphics.TextureFormats),
            ["supportedRenderTextureFormat"] = string.Join(',', graphics.RenderTextureFormats),
            ["androidDeviceGroupName"] = $"{device.System.Android?.Brand} {device.System.Android?.Device}",
        });
    }

    private static string Write(IFormattable number) => number.ToString(null, CultureInfo.InvariantCulture);
}
