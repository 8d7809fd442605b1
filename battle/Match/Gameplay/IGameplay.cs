using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Presentation;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Model;

/// <summary>One player's session of a battle. In what is shown, the own side is always Home.</summary>
public interface IGameplay
{
    event Action? OnStart;

    event Action? OnFailedToStart;

    event Action<GameplayResult>? OnFinished;

    /// <summary>Raised with what the battle brought, or null; it may come before the end is shown.</summary>
    event Action<Reward?>? OnReward;

    /// <summary>Raised when the session ends before the battle does.</summary>
    event Action? OnDisconnected;

    event Action? OnError;

    /// <summary>Raised when nothing new has come from the server for a while; a battle in this process waits for nobody.</summary>
    event Action? OnConnectivityWarning;

    event Action? OnConnectivityRecover;

    /// <summary>The round-trip time to the server in milliseconds, or null without a connection.</summary>
    int? Ping { get; }

    string Id { get; }

    GameplayStatus Status { get; }

    PresentationState State { get; }

    IPresentationWorld Presentation { get; }

    /// <summary>The side that the player leads in the battle itself.</summary>
    Team SimulationTeam { get; }

    string SimulationVersion { get; }

    /// <summary>The newest tick of the battle that has arrived; what is shown trails it.</summary>
    int LatestTick { get; }

    IActionScheduler Scheduler { get; }

    LocalActionValidator Validator { get; }

    Match Match { get; }

    /// <summary>Finds ways over what is shown.</summary>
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

    /// <summary>Lays out the field; call it before <see cref="Start"/>.</summary>
    void Load();

    void Start();

    /// <summary>Ends the player's part in the battle.</summary>
    void Stop();

    /// <summary>Notes that the player does not see the battle for the moment. One against the computer waits, one against others goes on.</summary>
    void Pause();

    /// <summary>Notes that the player is back.</summary>
    void Resume();

    /// <summary>Looks after the connection; called once in every second of a battle.</summary>
    void HealthCheck();

    /// <summary>Removes all that was shown.</summary>
    void Unload();
}

public enum GameplayStatus
{
    Waiting,
    Running,
    Aborted,
    Finished,
}

/// <summary>How a battle ended for the player.</summary>
public enum GameplayResult
{
    Victory,
    Defeat,
    Draw,
}
