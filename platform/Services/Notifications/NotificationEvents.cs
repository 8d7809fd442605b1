/*
 * Turns what happens to notifications into named analytics events with text parameters. Each
 * public method picks the switch for its event, builds the key and value pairs and hands them to
 * Send, which drops the event if the switch is off. The one piece of lasting state is
 * DontAskAgain, which lives in the preferences and is read when the permission status is reported.
 */
using System.Globalization;
using Engine.Services;
using Orvalis.Platform.Utilities;
using IAnalytics = Orvalis.Platform.Analytics.IAnalytics;

namespace Orvalis.Platform.Notifications;

/// <summary>Reports notifications to analytics. The game's options specify which events are sent.</summary>
internal sealed class NotificationEvents(IAnalytics analytics, NotificationCenterAnalyticsOptions enabledEvents, Preferences preferences, TimeProvider clock)
{
    private const string DontAskAgainPrefsKey = "Orvalis.Platform.Notifications.DontAskAgain";

    /// <summary>Whether the player does not want to be asked for permission again.</summary>
    public bool DontAskAgain
    {
        // Kept as 0 or 1. The default of 0 means that a player who has not answered yet counts as
        // willing to be asked.
        get => preferences.Get(DontAskAgainPrefsKey, 0) != 0;
        set => preferences.Set(DontAskAgainPrefsKey, value ? 1 : 0);
    }

    /// <summary>
    /// NotDetermined is sent as "unknown", the others as their lower-case names, such as "denied".
    /// For an authorized player dont_ask_again is "False", whatever the preferences say.
    /// </summary>
    public void PermissionStatus(AuthorizationStatus status) => Send(
        enabledEvents.PermissionStatus,
        "PermissionStatus",
        ("status", status == AuthorizationStatus.NotDetermined ? "unknown" : status.ToString().ToLowerInvariant()),
        ("dont_ask_again", $"{status != AuthorizationStatus.Authorized && DontAskAgain}"));

    /// <summary>
    /// The channel IDs become the parameter keys, so they must be distinct: Send builds a
    /// dictionary, which throws on a duplicate key.
    /// </summary>
    public void ChannelStatus(IEnumerable<NotificationChannel> channels) =>
        Send(enabledEvents.ChannelsStatus, "ChannelStatus", [.. channels.Select(static channel => (channel.Id, $"{channel.Enabled}"))]);

    public void Canceled(string id) => Send(enabledEvents.NotificationCanceled, "NotificationCanceled", ("unique_id", id));

    public void BulkCanceled(IEnumerable<string> ids) => Send(enabledEvents.NotificationCanceled, "BulkNotificationCanceled", ("unique_ids", string.Join(',', ids)));

    public void Scheduled(string id, Notification notification) => Send(
        enabledEvents.NotificationScheduled,
        "NotificationScheduled",
        ("unique_id", id),
        ("channel", notification.ChannelId),
        ("campaign_id", notification.CampaignId),
        ("scheduled_date", notification.FireTime.ToISO8601String()));

    /// <summary>
    /// The lists run in parallel, so the same position in each belongs to the same notification. A
    /// missing campaign leaves an empty place: "a", null and "b" become "a,,b".
    /// </summary>
    public void BulkScheduled(IEnumerable<string> ids, IReadOnlyList<Notification> notifications) => Send(
        enabledEvents.NotificationScheduled,
        "BulkNotificationScheduled",
        ("unique_ids", string.Join(',', ids)),
        ("channel_ids", string.Join(',', notifications.Select(static notification => notification.ChannelId))),
        ("campaign_ids", string.Join(',', notifications.Select(static notification => notification.CampaignId))),
        ("scheduled_dates", string.Join(',', notifications.Select(static notification => notification.FireTime.ToString(CultureInfo.InvariantCulture)))));

    /// <param name="background">Whether the notification was delivered or opened while the game was not running.</param>
    public void Delivered(string id, string? channel, string? campaign, DateTime fireDate, bool background) =>
        Send(enabledEvents.NotificationDelivered, "NotificationDelivered", Describe(id, channel, campaign, fireDate, background));

    /// <inheritdoc cref="Delivered"/>
    public void Opened(NotificationData notification, bool background) => Send(enabledEvents.NotificationOpened, "NotificationOpened", [
        .. Describe(notification.Id, notification.ChannelId, notification.CampaignId, notification.FireDate, background),
        ("opened_date", clock.GetLocalNow().ToString(CultureInfo.InvariantCulture)),
    ]);

    /// <summary>
    /// Shared by Delivered and Opened, so that both events describe a notification with the same
    /// keys.
    /// </summary>
    private static (string Key, string? Value)[] Describe(string id, string? channel, string? campaign, DateTime fireDate, bool background) =>
        [("unique_id", id), ("channel", channel), ("campaign_id", campaign), ("background", $"{background}"), ("scheduled_date", fireDate.ToISO8601String())];

    /// <summary>
    /// Parameters with a null value are left out, while empty texts are sent. The callers build the
    /// values before this check, so that work is done even for an event that is switched off.
    /// </summary>
    private void Send(bool isEnabled, string name, params (string Key, string? Value)[] parameters)
    {
        if (isEnabled)
            analytics.Report(
                $"notifications:{name}",
                parameters.Where(static entry => entry.Value != null).ToDictionary(static entry => entry.Key, static entry => entry.Value!));
    }
}
