namespace Orvalis.Platform;

/// <summary>The services that were on trial once, for games that still look for them here.</summary>
public interface IPlatformExperimental
{
    IPlatformCloudSave CloudSave { get; }

    IPlayerProfileManager PlayerProfileManager { get; }

    ISingular? Singular { get; }
}
