/*
 * Names the platform's services, both the core ones and those that a game enables. The builder
 * uses the optional ones as keys that link stored options to factories, and reports what started
 * under the names from ToCanonicalString. These are the member names themselves, so renaming a
 * member changes what analytics receives.
 */
namespace Orvalis.Platform;

/// <summary>
/// The members have no explicit numbers, so an insertion shifts those after it: a new one before
/// Adjust would move Adjust from 1 to 2.
/// </summary>
public enum PlatformService
{
    AccountManager,
    Adjust,
    Analytics,
    Audience,
    Clans,
    CloudSave,
    Configuration,
    DeepLink,
    DeviceInfo,
    Friends,
    Identification,
    Leaderboards,
    Logging,
    MetagameConnection,
    Networking,
    Notifications,
    PlayerConsent,
    PlayerProfile,
    Purchases,
    Singular,
    Store,
    Telemetry,
    TrackingTransparency,
    UserReport,
    Wallet,
}

public static class PlatformServices
{
    public static IReadOnlyList<PlatformService> All { get; } = Enum.GetValues<PlatformService>();

    /// <summary>Returns the services that every platform has.</summary>
    public static IReadOnlyList<PlatformService> GetCoreServices() =>
    [
        PlatformService.AccountManager,
        PlatformService.CloudSave,
        PlatformService.DeviceInfo,
        PlatformService.Identification,
        PlatformService.Logging,
        PlatformService.Networking,
        PlatformService.PlayerConsent,
        PlatformService.PlayerProfile,
        PlatformService.Telemetry,
        PlatformService.TrackingTransparency,
    ];

    /// <summary>Returns the service's name in analytics.</summary>
    public static string ToCanonicalString(this PlatformService service) =>
        Enum.GetName(service) ?? throw new ArgumentOutOfRangeException(nameof(service), service, $"Could not find canonical service name for {service}");
}
