/*
 * Describes a notification channel and the levels of importance and lock screen visibility it can
 * have.
 */
namespace Orvalis.Platform;

public enum NotificationImportance
{
    None = 0,
    Low = 2,
    Default = 3,
    High = 4,
}

public enum LockScreenVisibility
{
    /// <summary>
    /// Starting at -1 gives Private the value 0 and Public 1, so reordering the members would
    /// change their numbers.
    /// </summary>
    Secret = -1,
    Private,
    Public,
}

/// <summary>A category of notifications that players can configure on their phones.</summary>
public sealed record NotificationChannel(string Id, string Name, string Description, NotificationImportance NotificationImportance)
{
    public bool CanBypassDnd { get; init; }

    public bool CanShowBadge { get; init; } = true;

    public bool EnableLights { get; init; }

    public bool EnableVibration { get; init; } = true;

    public long[]? VibrationPattern { get; init; }

    public LockScreenVisibility LockScreenVisibility { get; init; } = LockScreenVisibility.Public;

    /// <summary>
    /// Importance None alone means switched off; Low still counts as enabled.
    /// </summary>
    public bool Enabled => NotificationImportance != NotificationImportance.None;
}
