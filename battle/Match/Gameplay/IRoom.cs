using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Shared.Game.Model;

/// <summary>Runs one battle from its set-up to its end. Its state is authoritative.</summary>
public interface IRoom
{
    event Action<Match>? OnStarted;

    /// <summary>Raised in the tick that decides the battle, with the winner, or with <see cref="Team.None"/> for a draw.</summary>
    event Action<Team>? OnFinished;

    /// <summary>Raised when the room is shut down.</summary>
    event Action? OnStopped;

    SimulationWorld Simulation { get; }

    ActionFactory ActionFactory { get; }

    /// <summary>Creates the battlefield for a match and starts the battle. This only works once per room.</summary>
    void Start(Match match);

    /// <summary>Ends the battle and keeps its final state.</summary>
    void Stop();

    /// <summary>Ends the battle and removes everything that belongs to it.</summary>
    void Shutdown();
}
