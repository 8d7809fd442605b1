using Engine;
using Engine.Loop;
using Engine.Phone;
using Newtonsoft.Json;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Notifications;

/// <summary>The bridge to the phone's notifications.</summary>
internal sealed class AndroidNativeBridge : IDisposable
{
    private const string Native = "com.orvalisgroup.platform.services.notifications.NotificationCenter";

    /// <summary>The first Android API level at which games need permission to show notifications.</summary>
    private const int FirstLevelWithPermission = 33;

    private readonly PhoneClasses _phone;
    private readonly IPlatformDeviceInfo _device;
    private readonly Action<string> _receive;

    public AndroidNativeBridge(PhoneClasses phone, IPlatformDeviceInfo device, IReadOnlyList<NotificationChannel> channels)
    {
        _phone = phone;
        _device = device;
        _receive = report =>
        {
            if (Read(report) is { } notification)
                NotificationReceived.Raise(notification);
        };
        phone.Call(Native, "register", _receive);
        // Phones ignore changes to an existing channel, so channels that have changed are deleted and registered again.
        foreach (var existing in Channels.Where(existing => !channels.Contains(existing)))
            phone.Call(Native, "deleteChannel", existing.Id);
        foreach (var channel in channels)
            phone.Call(Native, "registerChannel", channel.Id, Write(channel));
    }

    public event Action<NotificationData>? NotificationReceived;

    public IReadOnlyList<NotificationChannel> Channels =>
    [
        .. _phone.Call<string[]>(Native, "getChannels")
            .Select(Parse<NotificationChannel>)
            .OfType<NotificationChannel>()
            .Where(static channel => channel.Id != null),
    ];

    public AuthorizationStatus AuthorizationStatus =>
        _device.System.Android?.APILevel < FirstLevelWithPermission || _phone.Call<bool>(Native, "hasPermission")
            ? AuthorizationStatus.Authorized
            : AuthorizationStatus.Denied;

    /// <summary>The notification that the player opened the game with, or null.</summary>
    public NotificationData? LastInteracted => _phone.Call<string?>(Native, "getOpeningNotification") is { } report ? Read(report) : null;

    /// <param name="completed">Receives whether the game has permission, and whether the player does not want to be asked again.</param>
    public void RequestAuthorization(Action<bool, bool> completed) => _phone.Call(Native, "requestPermission", completed);

    public string Schedule(Notification notification) => $"{_phone.Call<int>(
        Native,
        "schedule",
        notification.ChannelId,
        notification.FireTime,
        Write(new PhoneNotification(
            notification.Title,
            notification.Description,
            notification.FireTime,
            notification.AppIconId,
            notification.AdditionalIconId,
            notification.Color,
            JsonConvert.SerializeObject(new Intent(notification.CampaignId, nameof(NotificationSource.Local))))))}";

    public Result Cancel(string id)
    {
        if (!int.TryParse(id, out var number))
            return Result.Error(new ArgumentException("The id parameter is invalid."));
        _phone.Call(Native, "cancel", number);
        return Result.Success;
    }

    public bool WasDelivered(string id) => int.TryParse(id, out var number) && _phone.Call<bool>(Native, "wasDelivered", number);

    public void CancelAll() => _phone.Call(Native, "cancelAll");

    public void ClearDisplayed() => _phone.Call(Native, "clearDisplayed");

    public void OpenSettings() => _phone.Call(Native, "openSettings");

    public void Dispose() => _phone.Call(Native, "unregister", _receive);

    private static string Write(object value) => JsonConvert.SerializeObject(value, PlatformJson.Settings);

    /// <summary>Parses JSON from the phone, or returns null if that fails.</summary>
    private static T? Parse<T>(string? text) where T : class
    {
        try
        {
            return JsonConvert.DeserializeObject<T>(text ?? "", PlatformJson.Settings);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static NotificationData? Read(string report)
    {
        if (Parse<NotificationReport>(report) is not { Notification: { } notification } parsed)
            return null;
        var intent = Parse<Intent>(notification.IntentData);
        var source = Enum.GetValues<NotificationSource>().FirstOrDefault(source => $"{source}" == intent?.Source);
        return new NotificationData(
            $"{parsed.Id}",
            parsed.Channel ?? "",
            notification.Title ?? "",
            notification.Text ?? "",
            intent?.CampaignId,
            source,
            notification.FireTime);
    }

    private sealed record PhoneNotification(
        string? Title,
        string? Text,
        DateTime FireTime,
        string? SmallIcon,
        string? LargeIcon,
        Color Color,
        string? IntentData)
    {
        public int Number => 1;

        public bool ShouldAutoCancel => true;
    }

    /// <summary>The game's own data in a notification. The phone returns it unchanged.</summary>
    private sealed record Intent([property: JsonProperty("campaign_id")] string? CampaignId, [property: JsonProperty("source")] string? Source);

    private sealed record NotificationReport(int Id, string? Channel, PhoneNotification? Notification);
}
