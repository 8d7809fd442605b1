namespace Qel.Modules.Device;

/// <summary>What the platform's own phone libraries know of the install; a desktop has no earlier one and no advertising id.</summary>
public sealed class InstallRecords
{
    public string getAdId() => "";

    public string getBuildNumber() => BuildInfo.BuildNumber;

    public string getLegacyInstallId(string appId) => "";

    public long getLegacyFirstInstallTimestamp() => 0;

    public string getLegacyFirstInstallId() => "";
}
