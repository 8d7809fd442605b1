using Engine.Loop;
using Engine.Scenes;

namespace Taloran.Shared.Game.Core;

/// <summary>
/// The clock of a battle, a fixed-timestep accumulator: it adds up the engine's fixed steps until they fill a tick. Each step starts
/// at most one tick. Any excess time is dropped.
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

    /// <summary>Whether the clock has started and is not paused, stopped or held.</summary>
    public new bool Running => _started && !Held;

    /// <summary>While this is true, the clock stands still, even if <see cref="Resume"/> is called.</summary>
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

    // Interpolated between fixed steps because there can be several frames per step, and each frame must show movement.
    public float TimeStep => Math.Clamp((_step + (Running ? (float)(Host.Time - Host.StepTime) * TimeScale : 0)) / TickSize, 0, 1);

    public int TimeScale { get; private set; } = 1;

    public float CurrentTime => Tick * TickSize + _step;

    /// <summary>Starts the clock at the given tick.</summary>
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

    /// <summary>Continues after <see cref="Pause"/> or <see cref="Stop"/>.</summary>
    public void Resume()
    {
        if (_started)
            return;
        _started = true;
        if (!Held)
            OnResume?.Invoke();
    }

    /// <summary>Stops the clock without raising <see cref="OnPause"/>.</summary>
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

    /// <summary>Advances <see cref="Tick"/> and returns true, or returns false to delay the tick. The next fixed step then tries again.</summary>
    protected abstract bool Move();

    /// <summary>Called on each fixed step that does not start a tick.</summary>
    protected abstract void Stay();

    /// <summary>Sets the time scale. Returns false if it has not changed.</summary>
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
        // Double buffering: listeners can wait for the next tick while they are being called.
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
