/*
 * Connects the behaviours of simulated entities to what they need to act: factories for
 * projectiles, spawned entities and groups, the path finder, and the actions of bots. It relies on
 * the base class to subscribe to the state and choose the hook. Each override first lets the base
 * hook run and then binds the components of one behaviour type at a time. The delegates and
 * services are shared by all entities that one binder handles.
 */
using Engine.Scenes;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Behaviours;
using Taloran.Shared.Game.Simulation.Bots;
using Taloran.Shared.Game.Simulation.StateMachines;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Binders;

/// <summary>Dependency injection: gives the behaviours of new entities the factories and services that they need.</summary>
public sealed class SimulationEntityBinder(
    Match match, EntityFactory entityFactory, ActionFactory actionFactory, ActionValidator actionValidator, PathFinder finder)
    : EntityBinder(match.Players)
{
    /// <summary>
    /// The three delegates wrap the same factory method; only the type argument differs, so
    /// behaviours can create entities without knowing the factory.
    /// </summary>
    private readonly ProjectileFactory _projectileFactory = entityFactory.CreateSimulation<ProjectileEntity>;
    private readonly SpawnerFunction _spawnerFunction = entityFactory.CreateSimulation<Entity>;
    private readonly DynamicGroupFunction _dynamicGroupFunction = entityFactory.CreateSimulation<DynamicGroupEntity>;

    protected override void BindTroop(TroopEntity troop)
    {
        // The base call comes first so that the card is set before any behaviour is bound.
        base.BindTroop(troop);
        BindComponents<TroopStateMachineBehaviour>(troop, machine => machine.Bind(_projectileFactory));
        // Both calls can stand side by side because a troop without one of these state machines is
        // skipped by that call. Siege machines also get the path finder.
        BindComponents<SiegeStateMachineBehaviour>(troop, machine => machine.Bind(finder, _projectileFactory));
    }

    protected override void BindBarrack(BarrackEntity barrack)
    {
        base.BindBarrack(barrack);
        BindComponents<SpawnerBehaviour>(barrack, spawner => spawner.Bind(finder, _spawnerFunction));
    }

    protected override void BindCastleWall(CastleWallEntity wall)
    {
        base.BindCastleWall(wall);
        BindComponents<CastleWallStateMachineBehaviour>(wall, machine => machine.Bind(_projectileFactory));
    }

    protected override void BindTower(TowerEntity tower)
    {
        base.BindTower(tower);
        BindComponents<TowerStateMachineBehaviour>(tower, machine => machine.Bind(_projectileFactory));
    }

    protected override void BindTerrain(TerrainEntity terrain)
    {
        base.BindTerrain(terrain);
        BindComponents<RallyBehaviour>(terrain, rally => rally.Bind(finder, _dynamicGroupFunction));
    }

    protected override void BindPlayer(PlayerEntity player)
    {
        base.BindPlayer(player);
        // Only players with a BotBehaviour are affected.
        BindComponents<BotBehaviour>(player, bot => bot.Bind(actionFactory, actionValidator, finder));
    }

    private static void BindComponents<T>(Entity entity, Action<T> bind) where T : Component
    {
        // Binds each matching component, and does nothing if there are none.
        foreach (var component in entity.GetComponents<T>())
            bind(component);
    }
}
