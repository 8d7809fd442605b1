using Engine.Scenes;

namespace Engine.Tweens;

/// <summary>A tween changes something gradually. It starts from the value that it finds at the end of its delay.</summary>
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

    /// <summary>
    /// The object that the tween belongs to. If the object is destroyed, the tween stops without a callback. A sequence does not check
    /// the targets of its tweens, only its own.
    /// </summary>
    public object? Target { get; private protected set; }

    public string? Tag { get; private set; }

    /// <summary>Whether the tween has ended or was stopped.</summary>
    public bool Finished { get; private set; }

    /// <summary>The length of an iteration in seconds.</summary>
    internal double Duration { get; private protected set; }

    /// <summary>The time from the start of the delay to the end of the last iteration, in seconds.</summary>
    internal double Length => _delay + (_roundCount == Endless ? Endless : Duration * _roundCount);

    /// <summary>The host's time when the tween was created.</summary>
    internal double StartTime { get; set; }

    /// <summary>Whether the tween is part of a sequence, which then controls it.</summary>
    internal bool IsInSequence { get; set; }

    /// <summary>Whether the last iteration is over.</summary>
    internal bool HasPlayed { get; private set; }

    /// <summary>Sets a delay before the tween starts.</summary>
    public Tween After(float seconds)
    {
        _delay = seconds;
        return this;
    }

    /// <summary>Sets the easing function, for example one from <see cref="Ease"/>.</summary>
    public Tween With(Func<float, float> ease)
    {
        _ease = ease;
        return this;
    }

    /// <summary>Plays the tween several times. If it goes back and forth, every second iteration plays in reverse.</summary>
    public Tween Repeat(int times, bool backAndForth = false)
    {
        (_roundCount, _backAndForth) = (times, backAndForth);
        return this;
    }

    /// <summary>Repeats the tween until it is stopped.</summary>
    public Tween RepeatForever(bool backAndForth = false)
    {
        (_roundCount, _backAndForth) = (Endless, backAndForth);
        return this;
    }

    /// <summary>Names the tween so that all tweens with this name can be completed together.</summary>
    public Tween Named(string tag)
    {
        Tag = tag;
        return this;
    }

    /// <summary>Adds a callback for the end of the tween. It is not called if the tween is stopped.</summary>
    public Tween Then(Action completed)
    {
        _completed += completed;
        return this;
    }

    /// <summary>Stops the tween at its current value.</summary>
    public void Stop() => Finished = true;

    /// <summary>
    /// Stops the tween if it belongs to the given target. If the target is a scene object, the tweens of its components are included.
    /// </summary>
    internal virtual void Stop(object target)
    {
        if (Target == target || Target is Component component && component.Object == target)
            Stop();
    }

    /// <summary>Jumps to the end of the tween. An endless tween jumps to the end of its current iteration.</summary>
    public void Complete()
    {
        if (Finished)
            return;
        if (_roundCount == Endless)
            _roundCount = _round + 1;
        Seek(Length);
        Finished = true;
    }

    /// <summary>Shows the state at the given time, in seconds from the start of the delay.</summary>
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

    /// <summary>Stores the value from which the tween starts.</summary>
    private protected virtual void CaptureStart()
    {
    }

    /// <summary>Goes back to the start for the next iteration.</summary>
    private protected virtual void Rewind()
    {
    }

    /// <summary>Shows the given progress of an iteration. Some easing functions go below 0 or above 1.</summary>
    private protected abstract void Apply(float progress);
}
