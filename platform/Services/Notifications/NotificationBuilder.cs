/*
 * Collects the parts of a notification and checks them only at the end. Create takes the two
 * texts, each With method replaces the stored record with a changed copy and returns the same
 * builder, and Build judges what has been gathered. The With calls can come in any sequence, and a
 * repeated call overwrites the earlier value.
 */
using Engine;

namespace Orvalis.Platform;

/// <summary>Creates notifications. Checks the length of their texts and requires a time.</summary>
public sealed class NotificationBuilder
{
    public const int MaxTitleSize = 50;
    public const int MaxDescriptionSize = 150;

    private Notification _notification;
    /// <summary>
    /// The default DateTime is a valid date, so FireTime alone cannot show whether a time was
    /// given.
    /// </summary>
    private bool _triggerSet;

    private NotificationBuilder(string title, string description) => _notification = new Notification(title, description);

    public static NotificationBuilder Create(string title, string description) => new(title, description);

    /// <param name="dateTime">When to show the notification, in the player's local time.</param>
    public NotificationBuilder WithDateTimeTrigger(DateTime dateTime)
    {
        _triggerSet = true;
        return With(_notification with { FireTime = dateTime });
    }

    public NotificationBuilder WithCustomChannel(string channelId) => With(_notification with { ChannelId = channelId });

    public NotificationBuilder WithCampaign(string campaignId) => With(_notification with { CampaignId = campaignId });

    public NotificationBuilder WithAppIcon(string iconId, Color color = default) => With(_notification with { AppIconId = iconId, Color = color });

    public NotificationBuilder WithAdditionalIcon(string iconId) => With(_notification with { AdditionalIconId = iconId });

    /// <summary>Returns the notification, or the first error in it.</summary>
    public Result<Notification> Build()
    {
        // Create accepts null texts, so they are turned into empty ones here and get the same
        // error message.
        var (title, description) = (_notification.Title ?? "", _notification.Description ?? "");
        // The first failing test decides the message, so lengths come before empty texts and the
        // missing time comes last. The limits are inclusive: a title of 50 characters passes, one
        // of 51 does not.
        var fault = title.Length > MaxTitleSize ? $"Title exceeded the maximum size of {MaxTitleSize} characters."
            : description.Length > MaxDescriptionSize ? $"Description exceeded the maximum size of {MaxDescriptionSize} characters."
            : title == "" ? "Title cannot be null or empty."
            : description == "" ? "Description cannot be null or empty."
            : !_triggerSet ? "Cannot create notification without a trigger"
            : null;
        return fault == null ? Result<Notification>.Success(_notification) : Result<Notification>.Error(new InvalidOperationException(fault));
    }

    private NotificationBuilder With(Notification notification)
    {
        _notification = notification;
        return this;
    }
}
