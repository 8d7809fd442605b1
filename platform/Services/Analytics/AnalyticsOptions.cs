using Qel.Modules;

namespace Orvalis.Platform;

/// <summary>Switches the platform's analytics on.</summary>
/// <param name="CustomAnalytics">Takes the place of the platform's own; consent is the game's business then.</param>
public sealed record AnalyticsOptions(IReadOnlyList<IAnalyticsLogger>? Loggers = null, Analytics.IAnalytics? CustomAnalytics = null)
{
    /// <summary>The game's name at the event service.</summary>
    public string VeltoAppId { get; init; } = "";

    /// <summary>The name by which older versions of the event service knew the game.</summary>
    public string? LegacyAndroidVeltoAppId { get; init; }

    /// <summary>The same for phones of the other kind.</summary>
    public string? LegacyIOSVeltoAppId { get; init; }
}
