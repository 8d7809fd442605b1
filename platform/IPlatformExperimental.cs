namespace Orvalis.Platform;

/// <summary>Services that used to be experimental. Older games still access them through this interface.</summary>
public interface IPlatformExperimental
{
    IPlatformCloudSave CloudSave { get; }

    IPlayerProfileManager PlayerProfileManager { get; }

    ISingular? Singular { get; }
}
