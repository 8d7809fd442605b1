namespace Taloran.Shared.Game.Core;

/// <summary>The time of a battle, counted in ticks of 0.1 seconds.</summary>
public interface ITimeline
{
    /// <summary>Raised at the start of each tick, with its number.</summary>
    event Action<int>? OnTickStarted;

    event Action? OnPause;

    event Action? OnResume;

    /// <summary>Whether the timeline has started and is not paused or stopped.</summary>
    bool Running { get; }

    int Tick { get; }

    /// <summary>The fraction of the current tick that has passed, from 0 to 1.</summary>
    float TimeStep { get; }

    /// <summary>Seconds of battle time per second of the engine's time.</summary>
    int TimeScale { get; }

    /// <summary>Battle time in seconds.</summary>
    float CurrentTime { get; }

    /// <summary>
    /// Calls a listener once, at the start of the next tick and before <see cref="OnTickStarted"/>. An event handler would be
    /// called on each tick, even if it has nothing to do.
    /// </summary>
    void AwaitTick(ITickListener listener);
}

/// <summary>An object that can wait for the next tick of a timeline.</summary>
public interface ITickListener
{
    void OnTick();
}
