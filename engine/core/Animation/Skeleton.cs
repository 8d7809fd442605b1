using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Plays clips on the object that carries it and on the parts below, one at a time.</summary>
public sealed class Skeleton : Component
{
    private ClipPlayer? _player;
    private Playback? _playback;

    /// <summary>What is played from the beginning on, or null.</summary>
    public Clip? Clip { get; set; }

    public bool Loops { get; set; } = true;

    /// <summary>Raised whenever a clip ends, and at the end of each round of one that loops.</summary>
    public event Action? Completed;

    /// <summary>Plays a clip in place of the current one, once or until the next.</summary>
    public Playback Play(Clip clip, bool loop = false)
    {
        _playback = new Playback(clip, loop);
        Show(_playback);
        return _playback;
    }

    /// <summary>Plays nothing and brings the pose of rest back.</summary>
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
        var rounds = playback.Advance(Host.FrameTime);
        Show(playback);
        for (; rounds > 0 && playback == _playback; rounds--)
        {
            playback.Complete();
            Completed?.Invoke();
        }
    }

    private void Show(Playback playback) => (_player ??= new ClipPlayer(Object)).Show(playback.Clip, playback.Time);
}

/// <summary>One playing of a clip.</summary>
public sealed class Playback
{
    private readonly bool _loops;

    internal Playback(Clip clip, bool loops) => (Clip, _loops) = (clip, loops);

    /// <summary>Raised when the clip ends, and at the end of each round if it loops.</summary>
    public event Action? Completed;

    public Clip Clip { get; }

    /// <summary>The second that is shown.</summary>
    public float Time { get; private set; }

    public bool Finished { get; private set; }

    internal void Complete() => Completed?.Invoke();

    /// <summary>Goes on and tells how many rounds ended.</summary>
    internal int Advance(float seconds)
    {
        Time += seconds;
        var rounds = (int)(Time / Clip.Length);
        if (_loops)
        {
            Time -= rounds * Clip.Length;
            return rounds;
        }
        Finished = rounds > 0;
        Time = Math.Min(Time, Clip.Length);
        return Finished ? 1 : 0;
    }
}
