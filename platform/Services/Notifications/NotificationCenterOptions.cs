/*
 * Holds the game's choices for notifications: its channels, and which analytics events may be sent
 * about them.
 */
namespace Orvalis.Platform;

/// <summary>
/// The order of ChannelData matters, because the first channel is used for notifications that name
/// none.
/// </summary>
public sealed record NotificationCenterOptions(IReadOnlyList<NotificationChannel> ChannelData)
{
    public bool SendNotificationAnalytics { get; init; } = true;

    public NotificationCenterAnalyticsOptions AnalyticsOptions { get; init; } = new();
}

/// <summary>Which analytics events about notifications are sent.</summary>
public sealed record NotificationCenterAnalyticsOptions
{
    /// <summary>
    /// Each switch is on by default, so None has to turn off every one by name. A new switch must
    /// be added here too.
    /// </summary>
    public static NotificationCenterAnalyticsOptions None { get; } = new()
    {
        PermissionStatus = false,
        ChannelsStatus = false,
        NotificationScheduled = false,
        NotificationCanceled = false,
        NotificationOpened = false,
        NotificationDelivered = false,
    };

    public bool PermissionStatus { get; init; } = true;

    public bool ChannelsStatus { get; init; } = true;

    public bool NotificationScheduled { get; init; } = true;

    public bool NotificationCanceled { get; init; } = true;

    public bool NotificationOpened { get; init; } = true;

    public bool NotificationDelivered { get; init; } = true;
}
