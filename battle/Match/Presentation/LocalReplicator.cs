using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Replicates a battle in the same process into what is shown of it, tick by tick.</summary>
/// <param name="simulationTeam">The side of the player who watches.</param>
public sealed class LocalReplicator(SimulationWorld simulation, PresentationClock clock, PresentationState state, EntityFactory entityFactory, Team simulationTeam)
{
    private readonly Farewell _farewell = new(clock);
    private readonly Dictionary<Entity, Entity> _mapping = [];

    public void Listen()
    {
        simulation.State.OnAddedEntity += Add;
        simulation.Clock.AfterSimulation += SyncEntities;
    }

    private void Add(IEntity added)
    {
        var entity = (Entity)added;
        if (entityFactory.CreatePresentation<Entity>(entity.EntityData) is not { } shown)
            return;
        if (entity is IPositionable positioned)
            shown.Object.Position = positioned.Position;
        entity.Properties.Replicate(shown.Properties, simulationTeam, all: true);
        state.Add(shown);
        _mapping.Add(entity, shown);
        added.OnDestroyed += _ =>
        {
            _farewell.Add(simulation.Clock.Tick, shown.Object);
            _mapping.Remove(entity);
        };
    }

    private void SyncEntities()
    {
        foreach (var (entity, shown) in _mapping)
            entity.Properties.Replicate(shown.Properties, simulationTeam);
    }
}
