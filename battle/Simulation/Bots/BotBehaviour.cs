using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Bots;

/// <summary>Plays a team in place of a human. It decides at intervals and gives orders as a player would.</summary>
public abstract class BotBehaviour : SimulationBehaviour
{
    private ActionFactory _actionFactory = null!;
    private LocalActionScheduler? _scheduler;
    private float _decisionTime;

    /// <summary>The time between decisions, in seconds.</summary>
    protected abstract float DecisionInterval { get; }

    protected PlayerEntity Player { get; private set; } = null!;

    protected ActionValidator Validator { get; private set; } = null!;

    protected PathFinder Finder { get; private set; } = null!;

    protected LocalActionScheduler Scheduler =>
        _scheduler ??= new LocalActionScheduler(Clock, PlayerTeam, PlayerTeam, Simulation!.ActionQueue, _actionFactory, Validator);

    protected Team PlayerTeam => Player.Team;

    protected Team EnemyTeam => Teams.Opposite(PlayerTeam);

    /// <summary>The bot's profile, or null if the team has the profile of a human player.</summary>
    protected BotProfile? Profile => Player.Profile as BotProfile;

    /// <summary>The time since the start of the battle, in seconds.</summary>
    protected float CurrentTime => Clock.CurrentTime;

    public void Bind(ActionFactory actionFactory, ActionValidator actionValidator, PathFinder finder)
    {
        _actionFactory = actionFactory;
        Validator = actionValidator;
        Finder = finder;
    }

    protected override void OnCreated() => Player = Require<PlayerEntity>();

    protected override void OnDestroyed() => _scheduler?.Dispose();

    protected sealed override void Simulate(float step)
    {
        _decisionTime += step;
        if (_decisionTime < DecisionInterval)
            return;
        MakeDecision();
        _decisionTime = 0;
    }

    protected abstract void MakeDecision();

    protected bool CanBuildAt(BuildingData building, TerrainEntity terrain) =>
        Validator.ValidateBuild(PlayerTeam, new BuildActionData(building.Key, terrain.NodeId));

    // The Try methods return whether an action was accepted. The battle can still reject it in the next tick.

    protected bool TryBuildAt(BuildingData? building, TerrainEntity? terrain)
    {
        if (building == null || terrain == null)
            return false;
        var validation = default(BuildValidation);
        Scheduler.Schedule(new BuildActionData(building.Key, terrain.NodeId), ref validation);
        return validation;
    }

    protected bool TryUpgrade(IUpgradable? upgradable)
    {
        if (upgradable == null)
            return false;
        var validation = default(LevelUpgradeValidation);
        Scheduler.Schedule(new LevelUpgradeActionData(upgradable.Id), ref validation);
        return validation;
    }

    protected bool TryUpgradeTier()
    {
        var validation = default(TierUpgradeValidation);
        Scheduler.Schedule(new TierUpgradeActionData(), ref validation);
        return validation;
    }

    protected bool TryGiveUp()
    {
        var validation = default(GiveUpValidation);
        Scheduler.Schedule(new GiveUpActionData(), ref validation);
        return validation;
    }

    protected bool TrySendMessage(IngameMessage message)
    {
        var validation = default(SendMessageValidation);
        Scheduler.Schedule(new SendMessageActionData(message), ref validation);
        return validation;
    }

    protected bool TryMoveTo(IReadOnlyList<TroopEntity> troops, TerrainEntity? terrain)
    {
        if (terrain == null || troops.Count == 0)
            return false;
        var path = Finder.Find(PlayerTeam, troops.Centroid(), terrain.NodeId, troops);
        var validation = default(MovementValidation);
        Scheduler.Schedule(
            new MoveActionData([.. troops.Select(static troop => troop.Id)], [.. path.Select(static waypoint => waypoint.NodeId!)]),
            ref validation);
        return validation;
    }

    /// <summary>Returns true with the given probability, from 0 to 1.</summary>
    protected bool FlipCoin(float chance) => Utils.FlipCoin(chance);
}
