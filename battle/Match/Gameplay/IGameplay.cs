using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>One player's session of a battle. Usually, the player's own team is shown as Home, even if it is Visitor in the simulation.</summary>
public interface IGameplay
{
    event Action? OnStart;

    event Action? OnFailedToStart;

    event Action<GameplayResult>? OnFinished;

    /// <summary>Raised with the reward for the battle, or null if there is none. This can happen before the end of the battle is shown.</summary>
    event Action<Reward?>? OnReward;

    /// <summary>Raised when the session ends before the battle does, except after <see cref="OnError"/>.</summary>
    event Action? OnDisconnected;

    event Action? OnError;

    /// <summary>Raised when nothing new has arrived from the server for a while. Never raised by a battle in this process.</summary>
    event Action? OnConnectivityWarning;

    event Action? OnConnectivityRecover;

    /// <summary>The round-trip time to the server in milliseconds, or null if it is unknown.</summary>
    int? Ping { get; }

    string Id { get; }

    GameplayStatus Status { get; }

    PresentationState State { get; }

    IPresentationWorld Presentation { get; }

    /// <summary>The player's team in the simulation.</summary>
    Team SimulationTeam { get; }

    string SimulationVersion { get; }

    /// <summary>The newest tick that has arrived from the simulation. The presentation runs a few ticks behind it.</summary>
    int LatestTick { get; }

    IActionScheduler Scheduler { get; }

    LocalActionValidator Validator { get; }

    Match Match { get; }

    /// <summary>Finds paths on the displayed battlefield.</summary>
    PathFinder Finder { get; }

    RefereeEntity? Referee { get; }

    PlayerEntity? HomePlayer { get; }

    PlayerEntity? VisitorPlayer { get; }

    CastleEntity? HomeCastle { get; }

    CastleEntity? VisitorCastle { get; }

    ResourceGeneratorEntity? HomeGoldGenerator { get; }

    ResourceGeneratorEntity? HomeFoodGenerator { get; }

    ResourceGeneratorEntity? VisitorGoldGenerator { get; }

    ResourceGeneratorEntity? VisitorFoodGenerator { get; }

    PlayerEntity? Player(Team team);

    CastleEntity? Castle(Team team);

    /// <summary>Creates the battlefield's scenery. Call this before <see cref="Start"/>.</summary>
    void Load();

    void Start();

    /// <summary>Ends the player's part in the battle.</summary>
    void Stop();

    /// <summary>Call this when the player can no longer see the battle. It pauses battles in this process, while battles on a server continue.</summary>
    void Pause();

    /// <summary>Call this when the player can see the battle again.</summary>
    void Resume();

    /// <summary>Checks the connection. Call this once per second during a battle.</summary>
    void HealthCheck();

    /// <summary>Removes everything that the session has displayed.</summary>
    void Unload();
}

public enum GameplayStatus
{
    Waiting,
    Running,
    Aborted,
    Finished,
}

/// <summary>The result of a battle for the player.</summary>
public enum GameplayResult
{
    Victory,
    Defeat,
    Draw,
}
