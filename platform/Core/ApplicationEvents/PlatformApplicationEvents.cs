/*
 * Joins two sources of application events. The phone's native class gets this object as its
 * lifecycle observer, and the two activity callbacks turn its calls into the foreground and
 * background events. Frame updates come from a component on a scene object that the constructor
 * creates, and Dispose ends both connections.
 */
using Engine;
using Engine.Loop;
using Engine.Scenes;
using Qel.Modules.Device;

namespace Orvalis.Platform.ApplicationEvents;

/// <summary>Reports when the game enters the foreground or the background. These events can be raised on any thread.</summary>
internal sealed class PlatformApplicationEvents : IAndroidLifecycleEventObserver, IDisposable
{
    private const string Native = "com.orvalisgroup.platform.core.applicationevents.ApplicationEvents";

    private readonly EngineHost _host;
    private readonly GameObserver _observer;

    public PlatformApplicationEvents(EngineHost host)
    {
        _host = host;
        _observer = host.Create(GetType().FullName!).Add<GameObserver>();
        // Registers last, because native callbacks may arrive on another thread as soon as this
        // object is known there.
        host.Phone.Call(Native, "register", this);
    }

    public event Action? ApplicationEnteredForeground;

    public event Action? ApplicationEnteredBackground;

    /// <summary>Raised in every frame, on the main thread.</summary>
    public event Action? OnApplicationUpdate
    {
        // Passes subscribers on to the scene component, which holds the only list of them.
        add => _observer.OnApplicationUpdate += value;
        remove => _observer.OnApplicationUpdate -= value;
    }

    /// <summary>
    /// Optional: while it is null, the lifecycle events are still raised but not logged.
    /// </summary>
    public IPlatformLogger? Logger { get; set; }

    public void OnActivityResumed()
    {
        Logger?.LogDebug("[ApplicationEvents] Application entered foreground");
        ApplicationEnteredForeground.Raise();
    }

    public void OnActivityStopped()
    {
        Logger?.LogDebug("[ApplicationEvents] Application entered background");
        ApplicationEnteredBackground.Raise();
    }

    public void Dispose()
    {
        _host.Post(() => _observer.Object.Destroy());
        _host.Phone.Call(Native, "unregister", this);
    }

    private sealed class GameObserver : Component
    {
        public event Action? OnApplicationUpdate;

        protected override void OnFrame() => OnApplicationUpdate.Raise();
    }
}
