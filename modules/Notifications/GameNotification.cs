using Newtonsoft.Json;

namespace Qel.Modules;

/// <summary>A reminder for the player.</summary>
public sealed record GameNotification
{
    public string Title { get; init; } = "";

    public string Message { get; init; } = "";

    /// <summary>The reminder's name in analytics.</summary>
    public string AnalyticsId { get; init; } = "";

    public DateTime FireUtcDate { get; init; }

    /// <summary>The address of an image. It takes precedence over <see cref="PictureName"/>.</summary>
    public string PictureUrl { get; init; } = "";

    /// <summary>The name of an image that is part of the game.</summary>
    public string PictureName { get; init; } = "";

    public string PictureTitle { get; init; } = "";

    public string PictureText { get; init; } = "";

    public string BackgroundImage { get; init; } = "";

    public string BackgroundIcon { get; init; } = "";

    public string NotificationIcon { get; init; } = "";

    public string TitleColor { get; init; } = "";

    public string DescriptionColor { get; init; } = "";

    /// <summary>Returns the method of the phone's native library that shows this notification, with its arguments.</summary>
    internal (string Method, object[] Arguments) Describe(int delay)
    {
        object[] text = [AnalyticsId, Title, Message, delay];
        if (PictureUrl.Length > 0)
            return ("DisplayLaterWithUrlPicture", [.. text, PictureUrl, PictureTitle, PictureText]);
        if (PictureName.Length > 0)
            return ("DisplayLaterWithLocalPicture", [.. text, NameResource(PictureName), PictureTitle, PictureText]);
        if ((BackgroundImage + TitleColor + DescriptionColor).Length == 0)
            return ("DisplayLater", text);
        return ("DisplayLaterWithCustomNotification",
        [
            JsonConvert.SerializeObject(new
            {
                backgroundImage = NameResource(BackgroundImage),
                backgroundIcon = NameResource(BackgroundIcon),
                notificationIcon = NameResource(NotificationIcon),
                title = Title,
                titleColor = TitleColor,
                description = Message,
                descriptionColor = DescriptionColor,
                tag = AnalyticsId,
                delayInSeconds = delay,
            }),
        ]);
    }

    private static string NameResource(string name) => "notification_" + name;
}
