using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Plays clips, one at a time, on this object and its descendants.</summary>
public sealed class Skeleton : Component
{
    private ClipPlayer? _player;
    private Playback? _playback;

    /// <summary>The clip that plays when the component starts, unless <see cref="Play"/> was called before.</summary>
    public Clip? Clip { get; set; }

    public bool Loops { get; set; } = true;

    /// <summary>Raised when a clip ends. If the clip loops, raised after each iteration.</summary>
    public event Action? Completed;

    /// <summary>Plays a clip instead of the current one. If it loops, it plays until it is replaced or <see cref="Clear"/> is called.</summary>
    public Playback Play(Clip clip, bool loop = false)
    {
        _playback = new Playback(clip, loop);
        Show(_playback);
        return _playback;
    }

    /// <summary>Stops playing and restores the rest pose.</summary>
    public void Clear()
    {
        _playback = null;
        _player?.Show(null, 0);
    }

    protected internal override void OnStarted()
    {
        if (Clip != null && _playback == null)
            Play(Clip, Loops);
    }

    protected internal override void OnAnimate()
    {
        if (_playback is not { Finished: false } playback)
            return;
        var iterations = playback.Advance(Host.FrameTime);
        Show(playback);
        for (; iterations > 0 && playback == _playback; iterations--)
        {
            playback.Complete();
            Completed?.Invoke();
        }
    }

    private void Show(Playback playback) => (_player ??= new ClipPlayer(Object)).Show(playback.Clip, playback.Time);
}

/// <summary>A single playback of a clip.</summary>
public sealed class Playback
{
    private readonly bool _loops;

    internal Playback(Clip clip, bool loops) => (Clip, _loops) = (clip, loops);

    /// <summary>Raised when the clip ends. If it loops, raised after each iteration.</summary>
    public event Action? Completed;

    public Clip Clip { get; }

    /// <summary>The current position in seconds.</summary>
    public float Time { get; private set; }

    public bool Finished { get; private set; }

    internal void Complete() => Completed?.Invoke();

    /// <summary>Advances the time and returns the number of iterations that were completed.</summary>
    internal int Advance(float seconds)
    {
        Time += seconds;
        var iterations = (int)(Time / Clip.Length);
        if (_loops)
        {
            Time -= iterations * Clip.Length;
            return iterations;
        }
        Finished = iterations > 0;
        Time = Math.Min(Time, Clip.Length);
        return Finished ? 1 : 0;
    }
}
