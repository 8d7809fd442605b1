/*
 * Schedules and cancels local notifications through the phone's bridge and keeps a saved list of
 * them, so that deliveries can be reported to analytics even if the game was closed at the time.
 * The constructor loads that list, settles the entries whose time has passed and listens to the
 * bridge from then on. Scheduling and cancelling by ID go through the private Schedule and Cancel,
 * and the public methods send their analytics event only if these succeed. Code that changes
 * _scheduled must also save or delete the file, or the next start works with old entries.
 */
using Logging;
using Orvalis.Platform.Persistence;
using IAnalytics = Orvalis.Platform.Analytics.IAnalytics;

namespace Orvalis.Platform.Notifications;

internal sealed class NotificationCenter : INotificationCenter, IDisposable
{
    private readonly OrvalisPlatform _platform;
    private readonly NotificationCenterOptions _options;
    private readonly NotificationEvents _events;
    private readonly AndroidNativeBridge _bridge;
    private readonly FilePersistency _file;

    /// <summary>The scheduled notifications by ID. Stored in a file so that the next start can report which ones were delivered.</summary>
    private readonly Dictionary<string, ScheduledNotification> _scheduled;

    public NotificationCenter(OrvalisPlatform platform, NotificationCenterOptions options, IAnalytics analytics)
    {
        _platform = platform;
        _options = options;
        var enabledEvents = options.SendNotificationAnalytics ? options.AnalyticsOptions : NotificationCenterAnalyticsOptions.None;
        _events = new NotificationEvents(analytics, enabledEvents, platform.Host.Preferences, platform.Host.Settings.Clock);
        _file = new FilePersistency(Path.Combine(platform.Host.DataFolder, "ScheduledNotifications.json"));
        _scheduled = _file.Read<Dictionary<string, ScheduledNotification>>() ?? [];
        _bridge = new AndroidNativeBridge(platform.Host.Phone, platform.DeviceInfo, options.ChannelData);
        _bridge.NotificationReceived += OnReceived;
        _events.ChannelStatus(_bridge.Channels);
        // Uses the bridge, the events and the loaded dictionary, so it can only run once all three
        // are set.
        ReportEventsSinceLastRun();
        _events.PermissionStatus(AuthorizationStatus);
    }

    /// <summary>
    /// Handlers are attached to the bridge itself, so they also get the remote notifications that
    /// OnReceived skips.
    /// </summary>
    public event Action<NotificationData>? NotificationReceived
    {
        add => _bridge.NotificationReceived += value;
        remove => _bridge.NotificationReceived -= value;
    }

    public event Action<AuthorizationStatus>? AuthorizationChanged;

    public AuthorizationStatus AuthorizationStatus => _bridge.AuthorizationStatus;

    public bool TryGetLastInteractedNotification(out NotificationData? notification) => (notification = _bridge.LastInteracted) != null;

    public void RequestAuthorization()
    {
        Log("Authorization requested.");
        // A player who has already agreed is not asked again, and this call then leads to no
        // AuthorizationChanged event.
        if (AuthorizationStatus != AuthorizationStatus.Authorized)
            _bridge.RequestAuthorization(OnPermissionAnswered);
    }

    public Result<string> ScheduleLocalNotification(Notification notification)
    {
        var scheduled = Schedule([notification]);
        // A successful Schedule returns one ID per notification, so ids[0] exists. It has also
        // filled in a missing ChannelId, which the event reads.
        scheduled.IfSuccess(ids => _events.Scheduled(ids[0], notification));
        return scheduled.Select(static ids => ids[0]);
    }

    public Result<IReadOnlyList<string>> ScheduleLocalNotifications(IReadOnlyList<Notification> notifications)
    {
        var scheduled = Schedule(notifications);
        scheduled.IfSuccess(ids => _events.BulkScheduled(ids, notifications));
        return scheduled;
    }

    public void CancelAllScheduledNotifications()
    {
        _bridge.CancelAll();
        // The event reads the live keys of the dictionary, so it must be sent before Clear empties
        // them.
        if (_scheduled.Count > 0)
            _events.BulkCanceled(_scheduled.Keys);
        _scheduled.Clear();
        _file.Delete();
    }

    public Result CancelScheduledNotification(string id)
    {
        var canceled = Cancel([id]);
        canceled.IfSuccess(() => _events.Canceled(id));
        return canceled;
    }

    public Result CancelScheduledNotifications(IReadOnlyList<string> ids)
    {
        var canceled = Cancel(ids);
        canceled.IfSuccess(() => _events.BulkCanceled(ids));
        return canceled;
    }

    public void ClearNotificationsFromStatusBar() => _bridge.ClearDisplayed();

    public void OpenSettings() => _bridge.OpenSettings();

    public void Dispose() => _bridge.Dispose();

    private void Log(string message, LogKind kind = LogKind.Info) => _platform.Host.Log.Write(kind, $"[NotificationCenter] {message}");

    private void ReportEventsSinceLastRun()
    {
        if (_bridge.LastInteracted is { } opened)
            _events.Opened(opened, background: true);
        // Fire times are in the player's local time, so they are compared with the local clock. At
        // 18:05, an entry for 18:00 is settled and one for 18:10 stays.
        var now = _platform.Host.Settings.Clock.GetLocalNow().DateTime;
        // ToList takes a snapshot, so that the loop can remove entries from the dictionary it was
        // filtered from.
        foreach (var (id, notification) in _scheduled.Where(entry => entry.Value.FireDate <= now).ToList())
        {
            if (_bridge.WasDelivered(id))
                _events.Delivered(id, notification.ChannelId, notification.CampaignId, notification.FireDate, background: true);
            // Removed even if it was not delivered, so that each past entry is looked at only
            // once.
            _scheduled.Remove(id);
        }
        Save();
    }

    private void OnReceived(NotificationData notification)
    {
        if (notification.Source != NotificationSource.Local)
            return;
        if (_scheduled.Remove(notification.Id))
            Save();
        _events.Delivered(notification.Id, notification.ChannelId, notification.CampaignId, notification.FireDate, background: false);
        _events.Opened(notification, background: false);
    }

    private void OnPermissionAnswered(bool isGranted, bool dontAskAgain)
    {
        // Must be stored before PermissionStatus is sent, because that event reads it back.
        _events.DontAskAgain = dontAskAgain;
        var status = isGranted ? AuthorizationStatus.Authorized : AuthorizationStatus.Denied;
        _events.PermissionStatus(status);
        _platform.Host.Raise(AuthorizationChanged, status, this);
    }

    /// <summary>
    /// Schedules all notifications or none. The IDs are returned in the order of the input, and an
    /// empty list succeeds with no IDs.
    /// </summary>
    private Result<IReadOnlyList<string>> Schedule(IReadOnlyList<Notification> notifications)
    {
        Log($"Scheduling {notifications.Count} notification{(notifications.Count > 1 ? "s" : "")}.");
        if (AuthorizationStatus != AuthorizationStatus.Authorized)
            return Fail(new InvalidOperationException("Attempting to schedule local notifications without authorization, please call RequestAuthorization first."));
        var ids = new List<string>();
        try
        {
            foreach (var notification in notifications)
            {
                // Writes the default channel into the caller's object. If the options hold no
                // channel, the index throws inside the try block and the whole call fails with
                // that error.
                notification.ChannelId ??= _options.ChannelData[0].Id;
                var id = _bridge.Schedule(notification);
                ids.Add(id);
                _scheduled[id] = new ScheduledNotification(notification.FireTime, notification.ChannelId, notification.CampaignId);
            }
        }
        catch (Exception error)
        {
            Log($"Error scheduling notification: {error}", LogKind.Error);
            // Takes back what this call has scheduled so far: if the third of three notifications
            // fails, the first two are cancelled. The result is ignored because the caller should
            // get the first error.
            Cancel(ids);
            return Fail(error);
        }
        Save();
        return Result<IReadOnlyList<string>>.Success(ids);

        static Result<IReadOnlyList<string>> Fail(Exception error) => Result<IReadOnlyList<string>>.Error(error);
    }

    /// <summary>
    /// Tries every ID even after an error, so a failed result can still mean that some
    /// notifications were cancelled.
    /// </summary>
    private Result Cancel(IReadOnlyList<string> ids)
    {
        var errors = new List<Exception?>();
        foreach (var id in ids)
        {
            var canceled = _bridge.Cancel(id);
            // An entry that the bridge refuses to cancel stays in the dictionary. An ID that is
            // missing from the dictionary is an error too, so a list that contains the same ID
            // twice fails.
            if (!canceled.IsSuccessful)
                errors.Add(canceled.Exception);
            else if (!_scheduled.Remove(id))
                errors.Add(new InvalidOperationException("Cannot cancel a notification that was not scheduled first!"));
        }
        // Needed after errors as well, since other entries may have been removed.
        Save();
        return errors.Count == 0 ? Result.Success : Result.Error(new InvalidOperationException(string.Concat(errors.Select(static error => $"{error}\n"))));
    }

    private void Save() => _file.Write(_scheduled);

    /// <summary>
    /// This is what the file holds between two runs, so a change of its members affects the entries
    /// already saved on players' phones.
    /// </summary>
    private sealed record ScheduledNotification(DateTime FireDate, string? ChannelId, string? CampaignId);
}
