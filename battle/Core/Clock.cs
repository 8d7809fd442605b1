using Engine.Loop;
using Engine.Scenes;

namespace Taloran.Shared.Game.Core;

/// <summary>
/// Fixed-timestep accumulator: gathers the engine's steps into ticks of a battle, at most one per step. What exceeds
/// a tick is dropped when the tick starts, so every tick lasts a whole number of steps.
/// </summary>
[StepPhase(StepPhase.Clock)]
public abstract class Clock : Component, ITimeline
{
    /// <summary>The length of a tick in seconds.</summary>
    public const float TickSize = 0.1f;

    private float _step;
    private bool _started;
    private List<ITickListener> _waitingListeners = [];
    private List<ITickListener> _dueListeners = [];

    public event Action<int>? OnTickStarted;

    /// <summary>Raised with the new time scale.</summary>
    public event Action<int>? OnScaleChanged;

    public event Action? OnPause;

    public event Action? OnResume;

    /// <summary>Whether the clock counts.</summary>
    public new bool Running => _started && !Held;

    /// <summary>Lets the clock stand still, whoever pauses and resumes it meanwhile.</summary>
    public bool Held
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            if (_started)
                (value ? OnPause : OnResume)?.Invoke();
        }
    }

    public int Tick { get; protected set; }

    // Interpolated between two steps, since frames come more often and must all show movement.
    public float TimeStep => Math.Clamp((_step + (Running ? (float)(Host.Time - Host.StepTime) * TimeScale : 0)) / TickSize, 0, 1);

    public int TimeScale { get; private set; } = 1;

    public float CurrentTime => Tick * TickSize + _step;

    /// <summary>Counts from a tick on.</summary>
    public void Run(int baseTick)
    {
        Tick = baseTick;
        _step = 0;
        _started = true;
    }

    public void Pause()
    {
        if (!_started)
            return;
        _started = false;
        if (!Held)
            OnPause?.Invoke();
    }

    /// <summary>Goes on counting, also after <see cref="Stop"/>.</summary>
    public void Resume()
    {
        if (_started)
            return;
        _started = true;
        if (!Held)
            OnResume?.Invoke();
    }

    /// <summary>Halts the clock without telling anyone.</summary>
    public void Stop() => _started = false;

    public void AwaitTick(ITickListener listener) => _waitingListeners.Add(listener);

    protected sealed override void OnFixedStep()
    {
        if (Running)
            _step += Host.StepLength * TimeScale;
        if (!Running || _step < TickSize || !Move())
        {
            Stay();
            return;
        }
        _step = 0;
        CallDueListeners();
        OnTickStarted?.Invoke(Tick);
    }

    /// <summary>Advances <see cref="Tick"/> and returns true, or returns false to be asked again on the next fixed step.</summary>
    protected abstract bool Move();

    /// <summary>Runs on every fixed step on which no tick starts.</summary>
    protected abstract void Stay();

    /// <summary>Sets the time scale; false when it was that already.</summary>
    protected bool ChangeTimescale(int scale)
    {
        if (scale == TimeScale)
            return false;
        TimeScale = scale;
        OnScaleChanged?.Invoke(scale);
        return true;
    }

    private void CallDueListeners()
    {
        // Double buffering: a listener that waits again from within its call is due with the next tick.
        (_dueListeners, _waitingListeners) = (_waitingListeners, _dueListeners);
        foreach (var listener in _dueListeners)
        {
            try
            {
                listener.OnTick();
            }
            catch (Exception error)
            {
                Host.Report(error, listener);
            }
        }
        _dueListeners.Clear();
    }
}
