using Engine;

namespace Qel.Modules.Device;

/// <summary>Receives the events of the application's lifecycle.</summary>
public interface IAndroidLifecycleEventObserver
{
    void OnActivityResumed();

    void OnActivityStopped();
}

/// <summary>The application's lifecycle. A phone stops activities that are not visible. On a desktop, a minimised game counts as stopped.</summary>
public sealed class ApplicationEvents
{
    private readonly Lock _lock = new();
    private IAndroidLifecycleEventObserver[] _observers = [];

    public ApplicationEvents(EngineHost host) => host.Application.Paused += NotifyObservers;

    public void register(IAndroidLifecycleEventObserver observer)
    {
        lock (_lock)
            _observers = [.. _observers, observer];
    }

    public void unregister(IAndroidLifecycleEventObserver observer)
    {
        lock (_lock)
            _observers = [.. _observers.Where(existing => existing != observer)];
    }

    private void NotifyObservers(bool paused)
    {
        foreach (var observer in _observers)
        {
            if (paused)
                observer.OnActivityStopped();
            else
                observer.OnActivityResumed();
        }
    }
}
