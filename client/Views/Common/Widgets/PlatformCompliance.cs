using Engine.Scenes;

namespace Taloran.Client.Views.Common;

/// <summary>Hides its object on some operating systems, which are named as .NET names them.</summary>
public sealed class PlatformCompliance : Component
{
    /// <summary>The only systems with the object; without any, all have it.</summary>
    public IReadOnlyList<string> PlatformsToEnable { get; set; } = [];

    public IReadOnlyList<string> PlatformsToDisable { get; set; } = [];

    public bool Uncompliant => PlatformsToEnable.Count > 0 && !PlatformsToEnable.Any(OperatingSystem.IsOSPlatform) || PlatformsToDisable.Any(OperatingSystem.IsOSPlatform);

    protected override void OnCreated()
    {
        if (Uncompliant)
            Object.ActiveSelf = false;
    }
}
