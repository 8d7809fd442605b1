namespace Engine.Graphics;

/// <summary>What a machine's graphics can do beyond showing plain pictures.</summary>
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

/// <summary>Describes what draws the pictures; empty where there is no window.</summary>
public sealed record GraphicsInfo
{
    /// <summary>The interface through which the machine draws.</summary>
    public string Api { get; init; } = "";

    public string Vendor { get; init; } = "";

    /// <summary>The version of interface and driver, as they put it.</summary>
    public string Version { get; init; } = "";

    /// <summary>What the shaders understand, as the interface's version times ten.</summary>
    public int ShaderLevel { get; init; }

    /// <summary>In megabytes; 0 when the driver does not tell.</summary>
    public int Memory { get; init; }

    public int MaxTextureSize { get; init; }

    public int MaxCubemapSize { get; init; }

    /// <summary>Into how many pictures one drawing can go.</summary>
    public int RenderTargets { get; init; }

    public IReadOnlyCollection<GraphicsFeature> Features { get; init; } = [];

    public IReadOnlyList<string> TextureFormats { get; init; } = [];

    public IReadOnlyList<string> RenderTextureFormats { get; init; } = [];
}
