using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Hides its object on some operating systems. <see cref="OperatingSystem.IsOSPlatform"/> defines their names.</summary>
public sealed class PlatformCompliance : Component
{
    /// <summary>If not empty, the object is hidden on systems that are not in this list.</summary>
    public IReadOnlyList<string> PlatformsToEnable { get; set; } = [];

    public IReadOnlyList<string> PlatformsToDisable { get; set; } = [];

    public bool Uncompliant =>
        PlatformsToEnable.Count > 0 && !PlatformsToEnable.Any(OperatingSystem.IsOSPlatform)
        || PlatformsToDisable.Any(OperatingSystem.IsOSPlatform);

    protected override void OnCreated()
    {
        if (Uncompliant)
            Object.ActiveSelf = false;
    }
}
