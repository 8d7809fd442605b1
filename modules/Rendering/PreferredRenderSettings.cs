using Engine;
using Engine.Content;

namespace Qel.Modules;

/// <summary>Lists the render passes of a camera that have pictures of their own before the main one.</summary>
public sealed class PreferredRenderSettings : DataAsset
{
    public IReadOnlyList<PreferredPassSettings> Passes { get; init; } = [new()];
}

/// <summary>One such render pass.</summary>
public sealed record PreferredPassSettings
{
    /// <summary>By how much it is smaller than the screen, in both directions.</summary>
    public int Downscale { get; init; } = 1;

    public Color ClearColor { get; init; } = Color.Black;

    /// <summary>The layers of the world that are drawn in it.</summary>
    public IReadOnlyList<int> CullingMask { get; init; } = [];
}
