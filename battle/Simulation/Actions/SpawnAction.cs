using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Actions;

/// <summary>Puts troops on a terrain at no cost.</summary>
public sealed class SpawnAction(
    int id, int tick, Team team, SpawnActionData data,
    IActionValidator validator, EntityDataset entityDataset, EntityFactory entityFactory, SimulationState state, PathFinder finder)
    : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateSpawn(Team, data);

    public override void Execute()
    {
        if (entityDataset.Find(data.Key!) is not TroopData troopData || finder.Get(data.Node!).Terrain is not { } terrain)
            return;
        for (var i = 0; i < data.Amount; i++)
        {
            if (entityFactory.CreateSimulation<TroopEntity>(troopData) is not { } troop)
                return;
            troop.Position = terrain.Position;
            troop.Team = Team;
            state.Add(troop);
        }
    }

    public override string AsText() => $"SpawnAction: {data.Key},{data.Node},{data.Amount}";
}
