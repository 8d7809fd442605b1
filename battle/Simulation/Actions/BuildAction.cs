using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Actions;

/// <summary>Pays for a building and places it on a terrain.</summary>
public sealed class BuildAction(
    int id, int tick, Team team, BuildActionData data,
    IActionValidator validator, EntityDataset entityDataset, EntityFactory entityFactory, SimulationState state, PathFinder finder)
    : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateBuild(Team, data);

    public override void Execute()
    {
        if (state.FindPlayer(Team) is not { } player
            || entityDataset.Find(data.Key!) is not BuildingData building
            || finder.Get(data.Node!).Terrain is not { } terrain
            || !player.RemoveResource(building.Cost))
        {
            return;
        }
        var position = building.StaticOffset is { } offset ? terrain.PositionWithOffset(offset) : terrain.FindNextAvailableSlot();
        if (entityFactory.CreateSimulation<BuildingEntity>(building) is not { } entity)
            return;
        entity.Position = position ?? terrain.Position;
        entity.Direction = terrain.GetBuildingDirection(position);
        entity.Team = Team;
        entity.NodeId = terrain.NodeId;
        state.Add(entity);
    }

    public override string AsText() => $"BuildAction: {data.Key},{data.Node}";
}
