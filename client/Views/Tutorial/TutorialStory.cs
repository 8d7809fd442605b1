using Engine;
using Engine.Loop;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Tutorial;

/// <summary>State machine of a tutorial's script.</summary>
/// <param name="tutorialStep">The step of the whole tutorial that the story tells.</param>
/// <param name="cancellationToken">Cancelled when the player leaves; nothing of the story happens after that.</param>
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

    /// <summary>The seconds since the story has come to the current step, also those in which the battle stands still.</summary>
    protected double TimeInStep => _host.StepTime - _currentStartTime;

    public void Begin()
    {
        Setup();
        Start();
    }

    public void Continue()
    {
        // Nobody reads what is shown while the window is minimised.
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

    /// <summary>Writes the script.</summary>
    protected abstract void Setup();

    /// <summary>Called in every frame, whatever the step.</summary>
    protected virtual void Loop()
    {
    }

    /// <summary>Called when another step has become the current one.</summary>
    protected virtual void OnStepChanged()
    {
    }

    protected void Add(T key, TutorialStoryStep<T> step) => _steps.Add(key, step);

    /// <summary>Goes to a step at once; what it shows follows after a short rest.</summary>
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

    /// <summary>Lets the current step wait as long as it would from its beginning.</summary>
    protected void ResetStepTime() => _currentStartTime = _host.StepTime;

    /// <summary>Leaves out what was about to begin.</summary>
    protected void CancelStart() => _changeCount++;

    protected void DelayAction(float seconds, Action action) => AsyncUtils.DelayAsyncAction(action, seconds, cancellationToken).Detach();

    private void Start()
    {
        Current.Begin?.Invoke();
        OnStartStep?.Invoke(CurrentStep);
    }
}
