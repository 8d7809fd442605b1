namespace Taloran.Shared.Game.Core;

/// <summary>The time of a battle, counted in ticks of a tenth of a second.</summary>
public interface ITimeline
{
    /// <summary>Raised with each new tick.</summary>
    event Action<int>? OnTickStarted;

    event Action? OnPause;

    event Action? OnResume;

    /// <summary>Whether time passes.</summary>
    bool Running { get; }

    int Tick { get; }

    /// <summary>How much of the current tick has passed, from 0 to 1.</summary>
    float TimeStep { get; }

    /// <summary>Seconds of battle time for each second of the engine's.</summary>
    int TimeScale { get; }

    /// <summary>Battle time in seconds.</summary>
    float CurrentTime { get; }

    /// <summary>Calls the listener once, at the start of the next tick and before the event; who waits for nothing costs nothing.</summary>
    void AwaitTick(ITickListener listener);
}

/// <summary>Something that can wait for the next tick of a timeline.</summary>
public interface ITickListener
{
    void OnTick();
}
