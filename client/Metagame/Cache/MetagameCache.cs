namespace Taloran.Client.Metagame.Cache;

/// <summary>
/// A part of the player's state, as the servers told it and the player has changed it since. Observer pattern:
/// screens read it and redraw when it changes; clients of the servers change it.
/// </summary>
public abstract class MetagameCache
{
    private bool _shouldNotifyObservers = true;

    public event Action? CacheUpdated;

    /// <summary>Suspends the event, for a screen that shows changes one by one.</summary>
    public void LockCacheUpdated() => _shouldNotifyObservers = false;

    /// <summary>Resumes the event, however often it was suspended.</summary>
    /// <param name="triggerNotify">Whether to speak up at once.</param>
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
