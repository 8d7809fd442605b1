using Logging;

namespace Qel.Modules.Device;

/// <summary>What a phone would remind the player of while the game does not run; here nobody reads it but the log.</summary>
public sealed class Reminders
{
    private readonly List<Reminder> _pending = [];

    public IReadOnlyList<Reminder> Pending => _pending;

    public bool HasPermission() => true;

    public void RequestPermission()
    {
    }

    /// <summary>Would let the service reach this player with messages.</summary>
    public void EnablePush(string userId)
    {
    }

    public void Clear() => _pending.Clear();

    public void DisplayLater(string id, string title, string text, int delay)
    {
        _pending.Add(new Reminder(id, title, text, TimeSpan.FromSeconds(delay)));
        Log.Current.Write(LogKind.Info, $"[Reminders] {id} in {TimeSpan.FromSeconds(delay)}: {title}: {text}");
    }
}

/// <param name="Delay">How long after it was set the player would see it.</param>
public sealed record Reminder(string Id, string Title, string Text, TimeSpan Delay);
