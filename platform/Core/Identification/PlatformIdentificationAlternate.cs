/*
 * Implements the identification interface with fixed empty values and reads nothing from the phone
 * or from storage.
 */
namespace Orvalis.Platform;

/// <summary>
/// Placeholder for the future replacement of <see cref="PlatformIdentification"/>, so that both can be compared first. Not
/// implemented yet.
/// </summary>
internal sealed class PlatformIdentificationAlternate : IPlatformIdentification
{
    /// <summary>
    /// Handlers are accepted and dropped, so subscribing has no effect.
    /// </summary>
    public event Action<IPlatformPlayer> PlayerUpdated
    {
        add { }
        remove { }
    }

    /// <summary>
    /// The ! only silences the compiler: the value is null, and using a member of it throws.
    /// </summary>
    public IPlatformPlayer Player => null!;

    public string DeviceId => "";

    public string AdId => "";

    public string BundleId => "";

    public string GameTokenId => "";

    public string TenantId => "";

    public PlatformEnvironment Environment => default;

    public string PlatformVersion => "";

    public string GameVersion => "";

    public string GameBuildNumber => "";

    /// <summary>
    /// Empty IDs and a timestamp of 0, so GameInstallDate is the start of 1970, whereas the session
    /// dates below are the year 1.
    /// </summary>
    public InstallInfo CurrentInstall { get; } = new();

    public InstallInfo FirstInstall { get; } = new();

    public bool IsReinstall => false;

    public bool IsFirstSession => false;

    public long SessionCount => 0;

    public DateTime CurrentSessionStartDate => default;

    public DateTime PreviousSessionStartDate => default;
}
