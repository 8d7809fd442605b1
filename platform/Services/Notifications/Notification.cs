using Engine;

namespace Orvalis.Platform;

/// <summary>
/// A message that the phone shows to the player at a given time, even if the game is not running. Create it with a
/// <see cref="NotificationBuilder"/>, which checks the texts.
/// </summary>
public sealed record Notification(string Title, string Description)
{
    /// <summary>The accent colour of the small icon.</summary>
    public Color Color { get; init; }

    /// <summary>The ID of the channel. If it is null, scheduling sets it to the game's first channel.</summary>
    public string? ChannelId { get; set; }

    /// <summary>When to show the notification, in the player's local time.</summary>
    public DateTime FireTime { get; init; }

    /// <summary>The ID of the campaign in analytics.</summary>
    public string? CampaignId { get; init; }

    /// <summary>The name of the small icon.</summary>
    public string AppIconId { get; init; } = "";

    /// <summary>The name of the large icon.</summary>
    public string? AdditionalIconId { get; init; }
}

public enum NotificationSource
{
    Unknown,

    /// <summary>Scheduled by the game itself.</summary>
    Local,
    Remote,
}

/// <summary>A notification that has been delivered.</summary>
public sealed record NotificationData(
    string Id,
    string ChannelId,
    string Title,
    string Description,
    string? CampaignId,
    NotificationSource Source,
    DateTime FireDate);
