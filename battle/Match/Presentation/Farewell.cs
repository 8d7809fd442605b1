using Engine.Scenes;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Lets what has left the battle be seen until the shown time has come that far.</summary>
internal sealed class Farewell
{
    private readonly PresentationClock _clock;
    private readonly Queue<(int Tick, SceneObject Target)> _leaving = new();

    public Farewell(PresentationClock clock)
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
            _leaving.Enqueue((tick, target));
    }

    private void DestroyUntil(int tick)
    {
        while (_leaving.TryPeek(out var next) && next.Tick <= tick)
            _leaving.Dequeue().Target.Destroy();
    }
}
