namespace Qel.Modules;

/// <summary>Reminds players of the game while they are away.</summary>
public sealed class Notifications : AutoCreateManager<Notifications>
{
    private const string Wrapper = "com.qel.libs.notifications.engine.NotificationWrapper";

    private readonly List<Func<IEnumerable<GameNotification>>> _schedulers = [];
    private Func<GameNotification[]>? _retentionMessages;

    private static NotificationsConfig Config => RemoteConfig.Get<NotificationsConfig>("QelNotifications");

    public static void Initialize() => Create();

    public static bool IsEnabled() => Config is var config && config.Enable && DeviceInfo.SystemSdkInt >= config.MinSdkVersion;

    /// <summary>Adds somebody who is asked what there is to be reminded of whenever the player leaves.</summary>
    public static void RegisterLocalScheduler(Func<IEnumerable<GameNotification>> scheduler)
    {
        if (Instance is { } own && !own._schedulers.Contains(scheduler))
            own._schedulers.Add(scheduler);
    }

    public static void ClearRegisterLocalSchedulers() => Instance?._schedulers.Clear();

    /// <summary>Sets who knows what to say to players who stay away for days.</summary>
    public static void RegisterCustomRetentationMessages(Func<GameNotification[]> messages) => Instance?._retentionMessages = messages;

    public static void AskForPermission()
    {
        if (Instance is { } own && !own.Host.Phone.Call<bool>(Wrapper, "HasPermission"))
            own.Host.Phone.Call(Wrapper, "RequestPermission");
    }

    protected override void OnStarted()
    {
        PlayerProfile.PlayerIdChanged += EnablePush;
        EnablePush();
        Schedule(leaving: false);
    }

    protected override void OnPaused(bool paused) => Schedule(paused);

    private void EnablePush()
    {
        if (Config.PushEnable && PlayerProfile.PlayerId is { Length: > 0 } id)
            Host.Phone.Call(Wrapper, "EnablePush", id);
    }

    /// <summary>Replaces all reminders: what the game has to say counts only from the moment the player leaves.</summary>
    private void Schedule(bool leaving)
    {
        Host.Phone.Call(Wrapper, "Clear");
        if (!IsEnabled() || !Config.LocalEnable)
            return;
        var now = AppDateTime.UtcNow;
        var own = leaving ? _schedulers.SelectMany(static ask => ask()).Where(reminder => reminder.FireUtcDate > now) : [];
        foreach (var reminder in own.Concat(ChooseRetentionMessages(now)))
            Host.Phone.Call(Wrapper, "DisplayLater", reminder.AnalyticsId, reminder.Title, reminder.Message, (int)(reminder.FireUtcDate - now).TotalSeconds);
    }

    private IEnumerable<GameNotification> ChooseRetentionMessages(DateTime now)
    {
        var messages = _retentionMessages?.Invoke() ?? Config.RetentionNotifications;
        return !Config.RetentionEnable || messages.Length == 0
            ? []
            : Config.RetentionDays.Select(day => messages[Host.PickRandom.Next(messages.Length)] with { AnalyticsId = $"retention{day}", FireUtcDate = now.AddDays(day) });
    }
}

/// <summary>Something to remind the player of.</summary>
public sealed record GameNotification
{
    public string Title { get; init; } = "";

    public string Message { get; init; } = "";

    /// <summary>What the reminder is called in statistics.</summary>
    public string AnalyticsId { get; init; } = "";

    public DateTime FireUtcDate { get; init; }
}

/// <summary>Which reminders there are; those who run the game can change it from afar.</summary>
public sealed class NotificationsConfig
{
    public bool Enable { get; init; } = true;

    public bool PushEnable { get; init; } = true;

    public bool LocalEnable { get; init; } = true;

    public bool RetentionEnable { get; init; } = true;

    public GameNotification[] RetentionNotifications { get; init; } = [];

    /// <summary>After how many days away players hear from the game.</summary>
    public int[] RetentionDays { get; init; } = [1, 2, 3, 4, 5, 6, 7, 8];

    /// <summary>The least level of the phone's system that can show reminders.</summary>
    public int MinSdkVersion { get; init; }
}
