using Engine.Scenes;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Keeps objects that have left the battle on the screen until the presentation reaches the tick in which they left.</summary>
internal sealed class DelayedRemoval
{
    private readonly PresentationClock _clock;
    private readonly Queue<(int Tick, SceneObject Target)> _pending = new();

    public DelayedRemoval(PresentationClock clock)
    {
        _clock = clock;
        clock.OnTickStarted += DestroyUntil;
    }

    /// <param name="tick">The newest tick of the battle when the object left it.</param>
    public void Add(int tick, SceneObject target)
    {
        // If the battle has ended or is paused, the presentation has already caught up, and there may be no further tick.
        if (tick <= _clock.Tick)
            target.Destroy();
        else
            _pending.Enqueue((tick, target));
    }

    private void DestroyUntil(int tick)
    {
        while (_pending.TryPeek(out var next) && next.Tick <= tick)
            _pending.Dequeue().Target.Destroy();
    }
}
