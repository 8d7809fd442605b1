using Qel.Modules;

namespace Orvalis.Platform;

/// <param name="CustomAnalytics">Replaces the platform's own analytics. The game must then ask for the player's consent itself.</param>
public sealed record AnalyticsOptions(IReadOnlyList<IAnalyticsLogger>? Loggers = null, Analytics.IAnalytics? CustomAnalytics = null)
{
    /// <summary>The game's ID in the event service.</summary>
    public string VeltoAppId { get; init; } = "";

    /// <summary>The game's ID in older versions of the event service for Android.</summary>
    public string? LegacyAndroidVeltoAppId { get; init; }

    /// <summary>The game's ID in older versions of the event service for iOS. Has no effect.</summary>
    public string? LegacyIOSVeltoAppId { get; init; }
}
