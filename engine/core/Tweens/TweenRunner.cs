using Engine.Scenes;

namespace Engine.Tweens;

/// <summary>Plays the tweens of a host. If two of them change the same value, the one that was started later wins.</summary>
public sealed class TweenRunner
{
    private readonly EngineHost _host;
    private readonly List<Tween> _tweens = [];

    internal TweenRunner(EngineHost host)
    {
        _host = host;
        host.Moving += Run;
    }

    /// <summary>Gradually changes any value of a target.</summary>
    /// <param name="path">Returns the value for the given initial value and progress.</param>
    public Tween Change<TTarget, T>(TTarget target, Func<TTarget, T> get, Action<TTarget, T> set, Func<T, float, T> path, float seconds)
        where TTarget : class =>
        Start(new ValueTween<TTarget, T>(target, get, set, path, seconds));

    /// <summary>Starts a sequence. Add its parts immediately.</summary>
    /// <param name="target">The object that the sequence belongs to. By default, this is the target of its first tween.</param>
    public Sequence Sequence(object? target = null) => Start(new Sequence(target));

    /// <summary>
    /// Stops all tweens of a target at their current values, even if they are part of another object's sequence. If the target is a
    /// scene object, the tweens of its components are included.
    /// </summary>
    public void Stop(object target)
    {
        foreach (var tween in _tweens)
            tween.Stop(target);
    }

    /// <summary>Completes all tweens with the given name, except those in a sequence.</summary>
    public void Complete(string tag)
    {
        for (var i = 0; i < _tweens.Count; i++)
        {
            if (_tweens[i].Tag == tag)
                _tweens[i].Complete();
        }
    }

    private T Start<T>(T tween) where T : Tween
    {
        _host.CheckThread();
        tween.StartTime = _host.Time;
        _tweens.Add(tween);
        return tween;
    }

    private void Run()
    {
        var count = _tweens.Count;
        for (var i = 0; i < count; i++)
            Run(_tweens[i]);
        if (count > 0)
            _tweens.RemoveAll(static tween => tween.Finished || tween.IsInSequence);
    }

    private void Run(Tween tween)
    {
        if (tween.IsInSequence || tween.Finished)
            return;
        if (tween.Target != null && !tween.Target.Exists())
        {
            tween.Stop();
            return;
        }
        try
        {
            tween.Seek(_host.Time - tween.StartTime);
            if (tween.HasPlayed)
                tween.Stop();
        }
        catch (Exception error)
        {
            tween.Stop();
            _host.Report(error, tween.Target);
        }
    }
}
