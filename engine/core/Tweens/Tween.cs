using Engine.Scenes;

namespace Engine.Tweens;

/// <summary>A tween changes something by itself for a while. It begins from what it finds when its delay is over.</summary>
public abstract class Tween
{
    private const double Endless = double.PositiveInfinity;

    private Func<float, float> _ease;
    private double _delay;
    private double _roundCount = 1;
    private double _round;
    private bool _backAndForth;
    private bool _hasStarted;
    private Action? _completed;

    private protected Tween(object? target, Func<float, float> ease)
    {
        Target = target;
        _ease = ease;
    }

    /// <summary>Whose tween it is: it ends silently when this is destroyed.</summary>
    public object? Target { get; private protected set; }

    public string? Tag { get; private set; }

    /// <summary>Whether nothing more will come of it.</summary>
    public bool Finished { get; private set; }

    /// <summary>The seconds of one round.</summary>
    internal double Duration { get; private protected set; }

    /// <summary>The seconds from the start of the delay to the end of the last round.</summary>
    internal double Length => _delay + (_roundCount == Endless ? Endless : Duration * _roundCount);

    /// <summary>The host's time at which it was made.</summary>
    internal double StartTime { get; set; }

    /// <summary>Whether a sequence moves it.</summary>
    internal bool IsInSequence { get; set; }

    /// <summary>Whether its last round is over.</summary>
    internal bool HasPlayed { get; private set; }

    /// <summary>Waits before it begins.</summary>
    public Tween After(float seconds)
    {
        _delay = seconds;
        return this;
    }

    /// <summary>Follows another curve of <see cref="Ease"/>.</summary>
    public Tween With(Func<float, float> ease)
    {
        _ease = ease;
        return this;
    }

    /// <summary>Plays a number of times, each time from the beginning or, back and forth, every second time in reverse.</summary>
    public Tween Repeat(int times, bool backAndForth = false)
    {
        (_roundCount, _backAndForth) = (times, backAndForth);
        return this;
    }

    /// <summary>Plays until it is stopped.</summary>
    public Tween RepeatForever(bool backAndForth = false)
    {
        (_roundCount, _backAndForth) = (Endless, backAndForth);
        return this;
    }

    /// <summary>Lets all tweens of a name be completed together.</summary>
    public Tween Named(string tag)
    {
        Tag = tag;
        return this;
    }

    /// <summary>Calls back at the end; not when it is stopped.</summary>
    public Tween Then(Action completed)
    {
        _completed += completed;
        return this;
    }

    /// <summary>Ends it where it is.</summary>
    public void Stop() => Finished = true;

    /// <summary>Ends it if it belongs to a target, which may be the object of a component that it changes.</summary>
    internal virtual void Stop(object target)
    {
        if (Target == target || Target is Component component && component.Object == target)
            Stop();
    }

    /// <summary>Ends it where it would have ended; an endless one ends its round.</summary>
    public void Complete()
    {
        if (Finished)
            return;
        if (_roundCount == Endless)
            _roundCount = _round + 1;
        Seek(Length);
        Finished = true;
    }

    /// <summary>Shows what is to be seen a number of seconds after the tween was made.</summary>
    internal void Seek(double elapsed)
    {
        var time = elapsed - _delay;
        if (time < 0 && !_hasStarted)
            return;
        if (!_hasStarted)
        {
            _hasStarted = true;
            CaptureStart();
        }
        var hasPlayed = elapsed >= Length - EngineHost.TimeTolerance;
        var round = hasPlayed ? _roundCount - 1 : Math.Max(Math.Floor(time / Duration), 0);
        var progress = hasPlayed ? 1 : Math.Clamp(time / Duration - round, 0, 1);
        if (round > _round && !_backAndForth)
            Rewind();
        _round = round;
        Apply(_ease((float)(_backAndForth && round % 2 == 1 ? 1 - progress : progress)));
        var endsNow = hasPlayed && !HasPlayed;
        HasPlayed = hasPlayed;
        if (endsNow)
            _completed?.Invoke();
    }

    /// <summary>Remembers what the tween finds.</summary>
    private protected virtual void CaptureStart()
    {
    }

    /// <summary>Goes back to the beginning for the next round.</summary>
    private protected virtual void Rewind()
    {
    }

    /// <summary>Shows a share of the round; curves can lead outside of 0 to 1.</summary>
    private protected abstract void Apply(float progress);
}
