namespace Orvalis.Platform;

/// <summary>Services that used to be experimental, for games that still look for them here.</summary>
public interface IPlatformExperimental
{
    IPlatformCloudSave CloudSave { get; }

    IPlayerProfileManager PlayerProfileManager { get; }

    ISingular? Singular { get; }
}
