using Engine;

namespace Orvalis.Platform;

/// <summary>Something to tell the player while the game does not run. <see cref="NotificationBuilder"/> makes those that every phone can show.</summary>
public sealed record Notification(string Title, string Description)
{
    /// <summary>The accent of the small icon.</summary>
    public Color Color { get; init; }

    /// <summary>Where to post it; scheduling sets the game's first channel when there is none.</summary>
    public string? ChannelId { get; set; }

    /// <summary>When to show it, in the player's own time.</summary>
    public DateTime FireTime { get; init; }

    /// <summary>What analytics know it by.</summary>
    public string? CampaignId { get; init; }

    /// <summary>The name of the small icon.</summary>
    public string AppIconId { get; init; } = "";

    /// <summary>The name of the large icon.</summary>
    public string? AdditionalIconId { get; init; }
}

public enum NotificationSource
{
    Unknown,

    /// <summary>The game itself scheduled it.</summary>
    Local,
    Remote,
}

/// <summary>A notification that has reached the player.</summary>
public sealed record NotificationData(string Id, string ChannelId, string Title, string Description, string? CampaignId, NotificationSource Source, DateTime FireDate);
