namespace Taloran.Client.Metagame.Cache;

/// <summary>
/// A part of the player's state, as the servers told it and the player has changed it since. Screens read it and draw
/// themselves anew when it changes; clients of the servers change it.
/// </summary>
public abstract class MetagameCache
{
    private bool _shouldNotifyObservers = true;

    public event Action? CacheUpdated;

    /// <summary>Keeps changes quiet, for a screen that shows them one by one.</summary>
    public void LockCacheUpdated() => _shouldNotifyObservers = false;

    /// <summary>Lets changes be heard again, however often they were kept quiet.</summary>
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
