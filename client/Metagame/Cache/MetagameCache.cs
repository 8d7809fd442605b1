namespace Taloran.Client.Metagame.Cache;

/// <summary>A part of the player's state. Screens read it, and redraw when <see cref="CacheUpdated"/> is raised.</summary>
public abstract class MetagameCache
{
    private bool _shouldNotifyObservers = true;

    public event Action? CacheUpdated;

    /// <summary>Suspends the event, for example while a screen shows changes one by one.</summary>
    public void LockCacheUpdated() => _shouldNotifyObservers = false;

    /// <summary>Resumes the event, however often it was suspended.</summary>
    /// <param name="triggerNotify">Whether to raise the event immediately.</param>
    public void UnlockCacheUpdated(bool triggerNotify)
    {
        _shouldNotifyObservers = true;
        if (triggerNotify)
            NotifyObservers();
    }

    public void NotifyObservers()
    {
        if (_shouldNotifyObservers)
            CacheUpdated?.Invoke();
    }
}
