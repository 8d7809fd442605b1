using Engine.Graphics;
using Microsoft.Xna.Framework.Graphics;

namespace Engine.Desktop;

/// <summary>Reads the OpenGL capabilities of the graphics driver.</summary>
public static class GraphicsProbe
{
    private const int Vendor = 0x1F00, ApiVersion = 0x1F02;
    private const int MajorVersion = 0x821B, MinorVersion = 0x821C;
    private const int MaxTextureSize = 0x0D33, MaxCubemapSize = 0x851C, MaxDrawBuffers = 0x8824;
    private const int VideoMemory = 0x9047;

    /// <summary>The OpenGL version that introduced each feature, times ten.</summary>
    private static readonly (GraphicsFeature Feature, int Since)[] Features =
    [
        (GraphicsFeature.Shadows, 14),
        (GraphicsFeature.Texture3D, 12),
        (GraphicsFeature.Texture2DArray, 30),
        (GraphicsFeature.RenderTexture3D, 30),
        (GraphicsFeature.Instancing, 31),
        (GraphicsFeature.ConstantBuffers, 31),
        (GraphicsFeature.CubemapArray, 40),
        (GraphicsFeature.SeparateBlending, 40),
        (GraphicsFeature.ComputeShaders, 43),
    ];

    /// <summary>Reads all capabilities. Only call this on the thread that draws.</summary>
    public static GraphicsInfo Read(GraphicsDevice device)
    {
        var level = Sdl.GetGraphicsInteger(MajorVersion) * 10 + Sdl.GetGraphicsInteger(MinorVersion);
        var formats = Enum.GetValues<SurfaceFormat>().Distinct().ToArray();
        return new GraphicsInfo
        {
            Api = "OpenGL",
            Vendor = Sdl.GetGraphicsString(Vendor),
            Version = Sdl.GetGraphicsString(ApiVersion),
            ShaderLevel = level,
            Memory = Sdl.GetGraphicsInteger(VideoMemory) / 1024,
            MaxTextureSize = Sdl.GetGraphicsInteger(MaxTextureSize),
            MaxCubemapSize = Sdl.GetGraphicsInteger(MaxCubemapSize),
            RenderTargets = Sdl.GetGraphicsInteger(MaxDrawBuffers),
            Features = [.. Features.Where(f => f.Since <= level).Select(static f => f.Feature)],
            TextureFormats = [.. formats.Where(format => IsSupported(device, format)).Select(static f => f.ToString())],
            RenderTextureFormats =
            [
                .. formats
                    .Where(format => device.Adapter.QueryRenderTargetFormat(device.GraphicsProfile, format, DepthFormat.None, 0, out _, out _, out _))
                    .Select(static f => f.ToString()),
            ],
        };
    }

    private static bool IsSupported(GraphicsDevice device, SurfaceFormat format)
    {
        try
        {
            using var probe = new Texture2D(device, 4, 4, false, format);
            return true;
        }
        catch (Exception error) when (error is NotSupportedException or InvalidOperationException or ArgumentException)
        {
            return false;
        }
    }
}
