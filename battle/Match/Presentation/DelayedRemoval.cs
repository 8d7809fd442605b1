using Engine.Scenes;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Lets what has left the battle be seen until the shown time has come that far.</summary>
internal sealed class DelayedRemoval
{
    private readonly PresentationClock _clock;
    private readonly Queue<(int Tick, SceneObject Target)> _pending = new();

    public DelayedRemoval(PresentationClock clock)
    {
        _clock = clock;
        clock.OnTickStarted += DestroyUntil;
    }

    /// <param name="tick">The newest tick of the battle in which it was there.</param>
    public void Add(int tick, SceneObject target)
    {
        // A battle that has ended or rests is shown to its end already, and no further tick will come.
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
