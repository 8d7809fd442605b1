using Engine;
using Engine.Loop;
using Engine.Services;
using Logging;
using Newtonsoft.Json;

namespace Qel.Modules.Device;

/// <summary>
/// Simulates a phone's notifications, which only appear in the log. Notifications that were due while the game was not running also count
/// as delivered.
/// </summary>
public sealed class NotificationTray(EngineHost host)
{
    private readonly string _file = Path.Combine(host.DataFolder, "notification_tray.json");
    private Action<string>? _received;

    /// <summary>Whether the player allows notifications.</summary>
    public bool IsAllowed { get; set; } = true;

    /// <summary>The player's answer to the permission request: whether to allow notifications, and whether never to ask again.</summary>
    public (bool Allowed, bool Never) Answer { get; set; } = (true, false);

    /// <summary>The id of the notification that the player has tapped to open the game, or null.</summary>
    public int? Tapped { get; set; }

    // Loaded on first use because not every game uses notifications.
    private TrayContent Content => field ??= Load();

    private DateTime Now => host.Settings.Clock.GetLocalNow().DateTime;

    public void register(Action<string> listener) => _received += listener;

    public void unregister(Action<string> listener) => _received -= listener;

    public string[] getChannels() => [.. Content.Channels.Values];

    public void registerChannel(string id, string channel)
    {
        if (Content.Channels.TryAdd(id, channel))
            Save();
    }

    public void deleteChannel(string id)
    {
        Content.Channels.Remove(id);
        Save();
    }

    public bool hasPermission() => IsAllowed;

    public void requestPermission(Action<bool, bool> answered)
    {
        IsAllowed = Answer.Allowed;
        answered(Answer.Allowed, Answer.Never);
    }

    public int schedule(string channel, DateTime fireTime, string notification)
    {
        if (!Content.Channels.ContainsKey(channel))
            throw new ArgumentException($"There is no channel '{channel}'.");
        // Random, so that an old id never refers to a newer notification.
        var id = Random.Shared.Next();
        Content.Notices[id] = new ScheduledNotification(channel, fireTime, notification);
        Save();
        Show(id, Content.Notices[id]).Detach();
        return id;
    }

    public void cancel(int id) => Remove(notice => notice.Key == id && notice.Value.FireTime > Now);

    public void cancelAll() => Remove(notice => notice.Value.FireTime > Now);

    public void clearDisplayed() => Remove(notice => notice.Value.FireTime <= Now);

    public bool wasDelivered(int id) => Content.Notices.TryGetValue(id, out var notice) && notice.FireTime <= Now;

    public string? getOpeningNotification() => Tapped is { } id && Content.Notices.TryGetValue(id, out var notice) ? Describe(id, notice) : null;

    public void openSettings() => Log.Current.Write(LogKind.Info, "[NotificationTray] A phone would show its settings now.");

    private static string Describe(int id, ScheduledNotification notice) =>
        $$"""{"id":{{id}},"channel":{{JsonConvert.ToString(notice.Channel)}},"notification":{{notice.Text}}}""";

    private async Task Show(int id, ScheduledNotification notice)
    {
        await host.Delay(Math.Max((notice.FireTime - Now).TotalMilliseconds, 0));
        if (!ReferenceEquals(Content.Notices.GetValueOrDefault(id), notice))
            return;
        Log.Current.Write(LogKind.Info, $"[NotificationTray] {notice.Text}");
        _received.Raise(Describe(id, notice));
    }

    private void Remove(Func<KeyValuePair<int, ScheduledNotification>, bool> condition)
    {
        foreach (var notice in Content.Notices.Where(condition).ToList())
            Content.Notices.Remove(notice.Key);
        Save();
    }

    private TrayContent Load()
    {
        TrayContent? tray = null;
        try
        {
            tray = SafeFile.Read<TrayContent>(_file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Current.Write(error);
        }
        tray ??= new TrayContent([], []);
        foreach (var (id, notice) in tray.Notices.Where(entry => entry.Value.FireTime > Now))
            Show(id, notice).Detach();
        return tray;
    }

    private void Save()
    {
        try
        {
            SafeFile.WriteJson(_file, Content);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Current.Write(LogKind.Warning, $"[NotificationTray] Scheduled notifications will be lost when the game closes: {error.Message}");
        }
    }

    private sealed record TrayContent(Dictionary<string, string> Channels, Dictionary<int, ScheduledNotification> Notices);

    private sealed record ScheduledNotification(string Channel, DateTime FireTime, string Text);
}
