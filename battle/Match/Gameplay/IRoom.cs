using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Shared.Game.Model;

/// <summary>One authoritative battle from its set-up to its end.</summary>
public interface IRoom
{
    event Action<Match>? OnStarted;

    /// <summary>Raised within the tick that decides the battle, with the winner or <see cref="Team.None"/> for a draw.</summary>
    event Action<Team>? OnFinished;

    /// <summary>Raised when the room has been shut down.</summary>
    event Action? OnStopped;

    SimulationWorld Simulation { get; }

    ActionFactory ActionFactory { get; }

    /// <summary>Builds the battlefield of a match and lets the battle begin; a room does so once.</summary>
    void Start(Match match);

    /// <summary>Ends the battle and leaves everything as it is.</summary>
    void Stop();

    /// <summary>Ends the battle and removes everything that belongs to it.</summary>
    void Shutdown();
}
