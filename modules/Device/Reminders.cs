using Logging;
using Newtonsoft.Json;

namespace Qel.Modules.Device;

/// <summary>Simulates the reminders that a phone would show while the game is closed. They only appear in the log.</summary>
public sealed class Reminders
{
    private readonly List<Reminder> _pending = [];
    private string _user = "";

    public IReadOnlyList<Reminder> Pending => _pending;

    public void Init(string projectId, string appId, bool debug)
    {
    }

    public bool HasPermission() => true;

    public void RequestPermission()
    {
    }

    public void EnablePush(string userId) => _user = userId;

    public void EnablePush(string userId, string[] optOuts) => EnablePush(userId);

    /// <summary>Only delivers messages to the player's own id because no service transmits messages between desktops.</summary>
    public void SendPush(string receiverId, string text, Dictionary<string, string> parameters)
    {
        if (receiverId == _user)
            DisplayLater("push", parameters.GetValueOrDefault("senderName", ""), text, 0);
        else
            Log.Current.Write(LogKind.Warning, $"[Reminders] Messages to other players ({receiverId}) can't be sent from a desktop.");
    }

    public void Clear() => _pending.Clear();

    public void DisplayLater(string id, string title, string text, int delay) => Add(new Reminder(id, title, text, TimeSpan.FromSeconds(delay)));

    public void DisplayLaterWithUrlPicture(string id, string title, string text, int delay, string address, string pictureTitle, string pictureText) =>
        Add(new Reminder(id, title, text, TimeSpan.FromSeconds(delay), address));

    public void DisplayLaterWithLocalPicture(string id, string title, string text, int delay, string resource, string pictureTitle, string pictureText) =>
        Add(new Reminder(id, title, text, TimeSpan.FromSeconds(delay), resource));

    public void DisplayLaterWithCustomNotification(string notification)
    {
        var shape = new { tag = "", title = "", description = "", delayInSeconds = 0, backgroundImage = "" };
        var custom = JsonConvert.DeserializeAnonymousType(notification, shape)!;
        Add(new Reminder(custom.tag, custom.title, custom.description, TimeSpan.FromSeconds(custom.delayInSeconds), custom.backgroundImage));
    }

    private void Add(Reminder reminder)
    {
        _pending.Add(reminder);
        Log.Current.Write(LogKind.Info, $"[Reminders] {reminder.Id} in {reminder.Delay}: {reminder.Title}: {reminder.Text}");
    }
}

/// <param name="Delay">The time until the player would see the reminder.</param>
/// <param name="Picture">The address or the name of its image, or null.</param>
public sealed record Reminder(string Id, string Title, string Text, TimeSpan Delay, string? Picture = null);
