namespace Orvalis.Platform;

/// <summary>Identifies the install, the device, the session and the player.</summary>
public interface IPlatformIdentification
{
    /// <summary>Raised after the player's data has been updated.</summary>
    event Action<IPlatformPlayer> PlayerUpdated;

    IPlatformPlayer Player { get; }

    /// <summary>The ID of the first install on this device.</summary>
    string DeviceId { get; }

    string AdId { get; }

    string BundleId { get; }

    string GameTokenId { get; }

    /// <summary>The project and the environment in the form that servers use: "project:environment".</summary>
    string TenantId { get; }

    PlatformEnvironment Environment { get; }

    string PlatformVersion { get; }

    string GameVersion { get; }

    string GameBuildNumber { get; }

    InstallInfo CurrentInstall { get; }

    InstallInfo FirstInstall { get; }

    bool IsReinstall { get; }

    bool IsFirstSession { get; }

    /// <summary>The number of sessions so far, including this one.</summary>
    long SessionCount { get; }

    DateTime CurrentSessionStartDate { get; }

    DateTime PreviousSessionStartDate { get; }
}
