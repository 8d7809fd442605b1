namespace Engine.Tweens;

/// <summary>Plays tweens and calls methods, one after another or at chosen times.</summary>
public sealed class Sequence : Tween
{
    private readonly List<Step> _steps = [];
    private double _time = -1;

    internal Sequence(object? target) : base(target, Ease.Linear)
    {
    }

    /// <summary>Plays a tween after everything that was added before.</summary>
    public Sequence Append(Tween tween) => Insert((float)Duration, tween);

    /// <summary>Plays a tween at the given time, in seconds from the start of the sequence.</summary>
    public Sequence Insert(float seconds, Tween tween)
    {
        if (double.IsInfinity(tween.Length))
            throw new ArgumentException("An endless tween can't be part of a sequence.", nameof(tween));
        tween.IsInSequence = true;
        Target ??= tween.Target;
        return Add(new Step(seconds, tween.Length, tween, null));
    }

    /// <summary>Adds a pause after everything that was added before.</summary>
    public Sequence Wait(float seconds)
    {
        Duration += seconds;
        return this;
    }

    /// <summary>Calls a method after everything that was added before, but not while the sequence plays backwards.</summary>
    public Sequence Call(Action action) => Add(new Step(Duration, 0, null, action));

    internal override void Stop(object target)
    {
        base.Stop(target);
        foreach (var step in _steps)
            step.Tween?.Stop(target);
    }

    private protected override void Rewind()
    {
        Apply(1);
        Apply(0);
    }

    private protected override void Apply(float progress)
    {
        var time = Duration * Math.Clamp(progress, 0, 1);
        var previous = _time;
        _time = time;
        if (time >= previous)
            PlayForwards(previous, time);
        else
            PlayBackwards(previous, time);
    }

    private void PlayForwards(double from, double to)
    {
        for (var i = 0; i < _steps.Count && _steps[i].At <= to; i++)
        {
            var step = _steps[i];
            if (step.At + step.Length >= from && step.Tween is { Finished: false } tween)
                tween.Seek(Math.Min(to - step.At, step.Length));
            if (step.At > from)
                step.Call?.Invoke();
        }
    }

    private void PlayBackwards(double from, double to)
    {
        for (var i = _steps.Count - 1; i >= 0; i--)
        {
            var step = _steps[i];
            if (step.At <= from && step.At + step.Length >= to && step.Tween is { Finished: false } tween)
                tween.Seek(Math.Max(to - step.At, 0));
        }
        // Lets methods at the very start be called again when the sequence next plays forwards.
        if (to == 0)
            _time = -1;
    }

    private Sequence Add(Step step)
    {
        Duration = Math.Max(Duration, step.At + step.Length);
        var index = _steps.Count;
        while (index > 0 && _steps[index - 1].At > step.At)
            index--;
        _steps.Insert(index, step);
        return this;
    }

    private readonly record struct Step(double At, double Length, Tween? Tween, Action? Call);
}
