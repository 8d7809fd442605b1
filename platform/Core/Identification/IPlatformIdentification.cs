namespace Orvalis.Platform;

/// <summary>Tells which install, device, session and player the platform runs for.</summary>
public interface IPlatformIdentification
{
    /// <summary>Raised after the player's record has changed.</summary>
    event Action<IPlatformPlayer> PlayerUpdated;

    IPlatformPlayer Player { get; }

    /// <summary>The id of the first install on this device.</summary>
    string DeviceId { get; }

    string AdId { get; }

    string BundleId { get; }

    string GameTokenId { get; }

    /// <summary>Project and environment, as servers know them.</summary>
    string TenantId { get; }

    PlatformEnvironment Environment { get; }

    string PlatformVersion { get; }

    string GameVersion { get; }

    string GameBuildNumber { get; }

    InstallInfo CurrentInstall { get; }

    InstallInfo FirstInstall { get; }

    bool IsReinstall { get; }

    bool IsFirstSession { get; }

    /// <summary>How often the game has been started, this time included.</summary>
    long SessionCount { get; }

    DateTime CurrentSessionStartDate { get; }

    DateTime PreviousSessionStartDate { get; }
}
