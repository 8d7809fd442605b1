using Engine.Phone;
using Qel.Modules.Device;

namespace Orvalis.Platform.ApplicationEvents;

/// <summary>Tells when the game leaves the player's sight and comes back; its events come on any thread.</summary>
internal sealed class PlatformApplicationEvents : IAndroidLifecycleEventObserver, IDisposable
{
    private const string Native = "com.orvalisgroup.platform.core.applicationevents.ApplicationEvents";

    private readonly PhoneClasses _phone;

    public PlatformApplicationEvents(PhoneClasses phone)
    {
        _phone = phone;
        phone.Call(Native, "register", this);
    }

    public event Action? ApplicationEnteredForeground;

    public event Action? ApplicationEnteredBackground;

    /// <summary>Takes note of the change; empty until there is a logger.</summary>
    public IPlatformLogger? Logger { get; set; }

    public void OnActivityResumed()
    {
        Logger?.LogDebug("[ApplicationEvents] Application entered foreground");
        ApplicationEnteredForeground?.Invoke();
    }

    public void OnActivityStopped()
    {
        Logger?.LogDebug("[ApplicationEvents] Application entered background");
        ApplicationEnteredBackground?.Invoke();
    }

    public void Dispose() => _phone.Call(Native, "unregister", this);
}
