/*
 * Builds a second set of entities for display from those of a simulation in the same process. Once
 * Listen has subscribed, an added entity that has a presentation gets a replica, whose properties
 * are refreshed after the simulation steps. A destroyed entity leaves the pairs at once, while its
 * replica's object stays until the presentation clock reaches that tick.
 */
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Copies a battle in the same process into the presentation, tick by tick.</summary>
/// <param name="simulationTeam">The player's team in the simulation.</param>
public sealed class LocalReplicator(
    SimulationWorld simulation, PresentationClock clock, PresentationState state, EntityFactory entityFactory, Team simulationTeam)
{
    private readonly DelayedRemoval _removals = new(clock);
    private readonly Dictionary<Entity, Entity> _replicas = [];

    public void Listen()
    {
        simulation.State.OnAddedEntity += Add;
        simulation.Clock.AfterSimulation += SyncEntities;
    }

    private void Add(IEntity added)
    {
        var entity = (Entity)added;
        if (entityFactory.CreatePresentation<Entity>(entity.EntityData) is not { } replica)
            return;
        if (entity is IPositionable positioned)
            replica.Object.Position = positioned.Position;
        // The first copy asks for all properties and precedes state.Add, so that the replica joins
        // the state already filled in.
        entity.Properties.Replicate(replica.Properties, simulationTeam, all: true);
        state.Add(replica);
        _replicas.Add(entity, replica);
        added.OnDestroyed += _ =>
        {
            _removals.Add(simulation.Clock.Tick, replica.Object);
            _replicas.Remove(entity);
        };
    }

    private void SyncEntities()
    {
        foreach (var (entity, replica) in _replicas)
            entity.Properties.Replicate(replica.Properties, simulationTeam);
    }
}
