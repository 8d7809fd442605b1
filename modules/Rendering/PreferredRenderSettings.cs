using Engine;
using Engine.Content;

namespace Qel.Modules;

/// <summary>The passes that a <see cref="PreferredCamera"/> draws into separate textures before the screen is drawn.</summary>
public sealed class PreferredRenderSettings : DataAsset
{
    public IReadOnlyList<PreferredPassSettings> Passes { get; init; } = [new()];
}

/// <summary>A render pass with its own texture.</summary>
public sealed record PreferredPassSettings
{
    /// <summary>The width and height of the screen are divided by this number to get the size of the texture.</summary>
    public int Downscale { get; init; } = 1;

    public Color ClearColor { get; init; } = Color.Black;

    /// <summary>The layers of the world that this pass draws.</summary>
    public IReadOnlyList<int> CullingMask { get; init; } = [];
}
