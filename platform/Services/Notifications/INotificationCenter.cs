namespace Orvalis.Platform;

public enum AuthorizationStatus
{
    NotDetermined,
    Denied,
    Authorized,
}

/// <summary>Local notifications, for players who allow them.</summary>
public interface INotificationCenter
{
    /// <summary>Raised for each notification that arrives while the game is running.</summary>
    event Action<NotificationData>? NotificationReceived;

    /// <summary>Raised when the player has responded to <see cref="RequestAuthorization"/>.</summary>
    event Action<AuthorizationStatus>? AuthorizationChanged;

    AuthorizationStatus AuthorizationStatus { get; }

    /// <summary>Returns the notification that the player opened the game with, if there was one.</summary>
    bool TryGetLastInteractedNotification(out NotificationData? notification);

    /// <summary>Asks the player for permission, unless the game already has it.</summary>
    void RequestAuthorization();

    /// <summary>Schedules a notification and returns its ID.</summary>
    Result<string> ScheduleLocalNotification(Notification notification);

    /// <summary>Schedules all notifications, or none if one of them fails.</summary>
    Result<IReadOnlyList<string>> ScheduleLocalNotifications(IReadOnlyList<Notification> notifications);

    void CancelAllScheduledNotifications();

    Result CancelScheduledNotification(string id);

    Result CancelScheduledNotifications(IReadOnlyList<string> ids);

    /// <summary>Removes the notifications that have already been shown. Scheduled ones stay.</summary>
    void ClearNotificationsFromStatusBar();

    /// <summary>Opens the phone's settings for the game's notifications.</summary>
    void OpenSettings();
}
