using Engine;
using Engine.Loop;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Tutorial;

/// <summary>State machine for the script of a tutorial.</summary>
/// <param name="tutorialStep">The step of the whole tutorial that this story belongs to.</param>
/// <param name="cancellationToken">Cancelled when the player leaves. Delayed actions of the story then no longer run.</param>
public abstract class TutorialStory<T>(T start, string tutorialStep, CancellationToken cancellationToken) : ITutorialStory
    where T : struct, Enum
{
    private const float StepDelay = 1;

    private readonly EngineHost _host = EngineHost.Current!;
    private readonly Dictionary<T, TutorialStoryStep<T>> _steps = [];
    private T _current = start;
    private double _currentStartTime = EngineHost.Current!.StepTime;
    private int _changeCount;

    public event Action<string>? OnStartStep;

    public string CurrentStep => $"{_current}";

    protected string TutorialStep => tutorialStep;

    protected TutorialStoryStep<T> Current => _steps[_current];

    /// <summary>
    /// Seconds since the current step started or <see cref="ResetStepTime"/> was called, including pauses of the battle.
    /// </summary>
    protected double TimeInStep => _host.StepTime - _currentStartTime;

    public void Begin()
    {
        Setup();
        Start();
    }

    public void Continue()
    {
        // Waits while the window is minimised because players cannot read hints then.
        if (_host.Application.IsPaused)
        {
            ResetStepTime();
            return;
        }
        Loop();
        if (Current.Check?.Invoke() is { } next)
            Set(next);
        else
            Current.Loop?.Invoke();
    }

    public virtual void Finish(Action callback) => callback();

    /// <summary>Adds the steps.</summary>
    protected abstract void Setup();

    /// <summary>Called in every frame, in all steps.</summary>
    protected virtual void Loop()
    {
    }

    protected virtual void OnStepChanged()
    {
    }

    protected void Add(T key, TutorialStoryStep<T> step) => _steps.Add(key, step);

    /// <summary>
    /// Changes to a step immediately. Its <see cref="TutorialStoryStep{T}.Begin"/> follows after a short delay, unless the step
    /// changes again before that.
    /// </summary>
    protected void Set(T key)
    {
        if (EqualityComparer<T>.Default.Equals(key, _current))
            return;
        Current.End?.Invoke();
        _current = key;
        ResetStepTime();
        var change = ++_changeCount;
        OnStepChanged();
        DelayAction(StepDelay, () =>
        {
            if (change == _changeCount)
                Start();
        });
    }

    /// <summary>Restarts the timer of the current step.</summary>
    protected void ResetStepTime() => _currentStartTime = _host.StepTime;

    /// <summary>Cancels the delayed start of a step.</summary>
    protected void CancelStart() => _changeCount++;

    protected void DelayAction(float seconds, Action action) => AsyncUtils.DelayAsyncAction(action, seconds, cancellationToken).Detach();

    private void Start()
    {
        Current.Begin?.Invoke();
        OnStartStep?.Invoke(CurrentStep);
    }
}
