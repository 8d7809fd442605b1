using Qel.Modules.Device;

namespace Orvalis.Platform.Tests;

public sealed class NotificationTests : IDisposable
{
    private static readonly NotificationCenterOptions Options = new(
    [
        new NotificationChannel("chests", "Chests", "", NotificationImportance.Default),
        new NotificationChannel("news", "News", "", NotificationImportance.None),
    ]);

    private readonly TestWorld _world = new();
    private readonly List<string> _events = [];

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(51, 0, true, "Title exceeded the maximum size of 50 characters.")]
    [InlineData(50, 151, true, "Description exceeded the maximum size of 150 characters.")]
    [InlineData(0, 0, true, "Title cannot be null or empty.")]
    [InlineData(1, 0, true, "Description cannot be null or empty.")]
    [InlineData(1, 1, false, "Cannot create notification without a trigger")]
    [InlineData(50, 150, true, null)]
    public void Notification_must_have_a_trigger_and_text_of_a_valid_length(int title, int description, bool isTriggered, string? error)
    {
        var builder = NotificationBuilder.Create(new string('t', title), new string('d', description));
        Assert.Equal(error, (isTriggered ? builder.WithDateTimeTrigger(DateTime.MinValue) : builder).Build().Exception?.Message);
    }

    [Fact]
    public void Scheduled_notifications_arrive_even_if_the_game_is_not_running()
    {
        var center = Start(_world);
        var received = new List<NotificationData>();
        center.NotificationReceived += received.Add;
        var ids = Run(() => center.ScheduleLocalNotifications([DueIn(1), DueIn(60) with { CampaignId = "back" }, DueIn(600)])).Value;
        _world.Clock.Advance(TimeSpan.FromMinutes(1));
        for (var second = 0; second < 61; second++)
            _world.Host.Advance(1);
        Assert.Equal((ids[0], "chests", NotificationSource.Local), (received[0].Id, received[0].ChannelId, received[0].Source));
        Assert.Equal([$"NotificationDelivered {ids[0]} False", $"NotificationOpened {ids[0]} False"], _events.TakeLast(2));

        _events.Clear();
        using var later = new TestWorld(_world.Folder);
        later.Clock.SetUtcNow(_world.Clock.GetUtcNow().AddHours(2));
        center = Start(later);
        Assert.Equal(["ChannelStatus True", $"NotificationDelivered {ids[1]} back True", "PermissionStatus authorized False"], _events);
        later.Run(center.CancelAllScheduledNotifications);
        Assert.Equal($"BulkNotificationCanceled {ids[2]}", _events[^1]);
    }

    [Theory]
    [InlineData("""{"title":"News","intentData":"hello"}""", "News")]
    [InlineData("""{"intentData":"{\"source\":\"Moon\"}"}""", "")]
    [InlineData("""{"fireTime":[]}""", null)]
    [InlineData("null", null)]
    public void Game_starts_even_if_the_notification_that_opened_it_is_malformed(string foreign, string? title)
    {
        var tray = new NotificationTray(_world.Host);
        _world.Host.Phone.Register("com.orvalisgroup.platform.services.notifications.NotificationCenter", tray);
        _world.Run(() =>
        {
            tray.registerChannel("radio", "{}");
            tray.registerChannel("noise", "(");
            tray.Tapped = tray.schedule("radio", DateTime.MinValue, foreign);
        });

        Assert.Equal(title != null, Start(_world).TryGetLastInteractedNotification(out var opened));
        Assert.Equal((title, NotificationSource.Unknown), (opened?.Title, opened?.Source ?? NotificationSource.Unknown));
    }

    [Fact]
    public void Scheduling_a_notification_requires_permission_and_a_known_channel()
    {
        var tray = new NotificationTray(_world.Host) { IsAllowed = false, Answer = (false, true) };
        _world.Host.Phone.Register("com.orvalisgroup.platform.services.notifications.NotificationCenter", tray);
        var center = Start(_world);
        var responses = new List<AuthorizationStatus>();
        center.AuthorizationChanged += responses.Add;
        _world.Run(center.RequestAuthorization);
        Assert.Equal("PermissionStatus denied True", _events[^1]);
        Assert.StartsWith("Attempting to schedule", Run(() => center.ScheduleLocalNotification(DueIn(1))).Exception!.Message);

        tray.Answer = (true, false);
        _world.Run(center.RequestAuthorization);
        Assert.Equal([AuthorizationStatus.Denied, AuthorizationStatus.Authorized], responses);
        Assert.IsType<ArgumentException>(Run(() => center.ScheduleLocalNotifications([DueIn(1), DueIn(2) with { ChannelId = "unknown" }, DueIn(3)])).Exception);
        var id = Run(() => center.ScheduleLocalNotification(DueIn(4))).Value;
        Assert.True(Run(() => center.CancelScheduledNotification(id)).IsSuccessful);
        Assert.NotEqual(id, Run(() => center.ScheduleLocalNotification(DueIn(5))).Value);
        var lines = Run(() => center.CancelScheduledNotifications([id, "first"])).Exception!.Message.Split('\n');
        Assert.Equal(3, lines.Length);
        Assert.EndsWith("Cannot cancel a notification that was not scheduled first!", lines[0]);
        Assert.EndsWith("The id parameter is invalid.", lines[1]);
    }

    private T Run<T>(Func<T> action)
    {
        using var _ = _world.Host.Enter();
        return action();
    }

    private Notification DueIn(int minutes) => NotificationBuilder.Create("Your chest is open", "Come and see!")
        .WithDateTimeTrigger(_world.Clock.GetLocalNow().DateTime.AddMinutes(minutes)).Build().Value;

    private INotificationCenter Start(TestWorld world) => world.Build(builder => builder
        .WithAnalytics("taloran", new AnalyticsOptions(
        [
            new EventRecorder(_events, "notifications", "unique_id", "unique_ids", "campaign_id", "background", "chests", "status", "dont_ask_again"),
        ]))
        .WithNotificationCenter(Options)).NotificationCenter!;
}
