namespace Orvalis.Platform;

/// <summary>The services that once were experimental, for games that still look for them here.</summary>
public interface IPlatformExperimental
{
    IPlatformCloudSave CloudSave { get; }

    IPlayerProfileManager PlayerProfileManager { get; }

    ISingular? Singular { get; }
}
