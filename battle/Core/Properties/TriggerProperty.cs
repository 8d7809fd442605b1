namespace Taloran.Shared.Game.Core;

/// <summary>
/// A property that stores an event for one tick. In the simulation, handlers are called immediately. In a presentation, they are called
/// when the presented time reaches the tick of the event, and only for the last event of a tick.
/// </summary>
public abstract class BaseTriggerProperty<T> : Property<T>, ITickListener
{
    private bool _isAwaitingTick;

    public bool Triggered => Owner.Timeline.Tick >= Curve.OldestTick && IsSet(Value);

    public sealed override void Record(int tick, T value)
    {
        base.Record(tick, value);
        if (IsSet(value))
            AwaitTick();
    }

    void ITickListener.OnTick()
    {
        _isAwaitingTick = false;
        if (Owner.Closed)
            return;
        Value = default!;
        // Waits for another tick if the recorded history is ahead of the presentation, or ends with an event.
        if (ReadOnly && (IsSet(Curve.Latest!) || Curve.LatestTick > Owner.Timeline.Tick))
            AwaitTick();
        InvokeIfTriggered();
    }

    /// <summary>Returns whether a value represents an event. The default value means that there is none.</summary>
    protected abstract bool IsSet(T value);

    protected abstract void Invoke(T value);

    protected void Fire(T value)
    {
        Value = value;
        if (!ReadOnly)
            AwaitTick();
        InvokeIfTriggered();
    }

    private void InvokeIfTriggered()
    {
        if (Triggered)
            Invoke(Value);
    }

    private void AwaitTick()
    {
        if (_isAwaitingTick)
            return;
        _isAwaitingTick = true;
        Owner.Timeline.AwaitTick(this);
    }
}

/// <summary>An event of an entity.</summary>
public sealed class TriggerProperty : BaseTriggerProperty<bool>, ITrigger
{
    public event Action? Action;

    public void Trigger() => Fire(true);

    protected override bool IsSet(bool value) => value;

    protected override void Invoke(bool value) => Action?.Invoke();
}

/// <summary>An event of an entity, with a value that handlers receive.</summary>
public sealed class TriggerProperty<T> : BaseTriggerProperty<T?>, ITrigger<T> where T : struct
{
    public event Action<T>? Action;

    public void Trigger(T value) => Fire(value);

    protected override bool IsSet(T? value) => value.HasValue;

    protected override void Invoke(T? value) => Action?.Invoke(value!.Value);
}
