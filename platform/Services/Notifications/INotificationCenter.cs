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
    /// <summary>Raised for every notification that comes while the game runs.</summary>
    event Action<NotificationData>? NotificationReceived;

    /// <summary>Raised when the player has answered <see cref="RequestAuthorization"/>.</summary>
    event Action<AuthorizationStatus>? AuthorizationChanged;

    AuthorizationStatus AuthorizationStatus { get; }

    /// <summary>The notification through which the player came into the game, if it was one.</summary>
    bool TryGetLastInteractedNotification(out NotificationData? notification);

    /// <summary>Asks the player, unless the game may notify already.</summary>
    void RequestAuthorization();

    /// <summary>Answers the notification's id.</summary>
    Result<string> ScheduleLocalNotification(Notification notification);

    /// <summary>Schedules all of them, or none when one of them fails.</summary>
    Result<IReadOnlyList<string>> ScheduleLocalNotifications(IReadOnlyList<Notification> notifications);

    void CancelAllScheduledNotifications();

    Result CancelScheduledNotification(string id);

    Result CancelScheduledNotifications(IReadOnlyList<string> ids);

    /// <summary>Takes away what the player has been shown.</summary>
    void ClearNotificationsFromStatusBar();

    /// <summary>Shows where the player decides about the game's notifications.</summary>
    void OpenSettings();
}
