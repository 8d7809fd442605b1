namespace Taloran.Client.Metagame.Cache;

/// <summary>
/// A part of the player's state: as loaded from the servers, with the changes since then. Screens read it and redraw when it
/// changes. The classes that send requests to the servers change it.
/// </summary>
public abstract class MetagameCache
{
    private bool _shouldNotifyObservers = true;

    public event Action? CacheUpdated;

    /// <summary>Suspends the event, for screens that show changes one by one.</summary>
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
