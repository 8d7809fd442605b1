namespace Qel.Modules.Device;

/// <summary>The installation data of the platform's native libraries. A desktop has no earlier installation and no advertising id.</summary>
public sealed class InstallRecords
{
    public string getAdId() => "";

    public string getBuildNumber() => BuildInfo.BuildNumber;

    public string getLegacyInstallId(string appId) => "";

    public long getLegacyFirstInstallTimestamp() => 0;

    public string getLegacyFirstInstallId() => "";
}
