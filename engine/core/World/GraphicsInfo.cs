namespace Engine.Graphics;

/// <summary>Features that not all graphics cards support.</summary>
public enum GraphicsFeature
{
    Instancing,
    Shadows,
    Texture3D,
    Texture2DArray,
    RenderTexture3D,
    CubemapArray,
    ComputeShaders,
    SeparateBlending,
    ConstantBuffers,
}

/// <summary>Describes the graphics card. Empty without a window.</summary>
public sealed record GraphicsInfo
{
    /// <summary>The name of the graphics API, such as "OpenGL".</summary>
    public string Api { get; init; } = "";

    public string Vendor { get; init; } = "";

    /// <summary>The versions of the API and driver, as a string from the driver.</summary>
    public string Version { get; init; } = "";

    /// <summary>The supported shader level, which is the version of the API times ten.</summary>
    public int ShaderLevel { get; init; }

    /// <summary>The memory in megabytes, or 0 if the driver does not report it.</summary>
    public int Memory { get; init; }

    public int MaxTextureSize { get; init; }

    public int MaxCubemapSize { get; init; }

    /// <summary>The maximum number of images that one call can draw to.</summary>
    public int RenderTargets { get; init; }

    public IReadOnlyCollection<GraphicsFeature> Features { get; init; } = [];

    public IReadOnlyList<string> TextureFormats { get; init; } = [];

    public IReadOnlyList<string> RenderTextureFormats { get; init; } = [];
}
