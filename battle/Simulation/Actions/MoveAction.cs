using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Actions;

/// <summary>Sends troops along a path as one group.</summary>
public sealed class MoveAction(
    int id, int tick, Team team, MoveActionData data,
    IActionValidator validator, EntityFactory entityFactory, SimulationState state, PathFinder finder) : BaseAction(id, tick, team)
{
    public IReadOnlyList<uint> Troops => data.Ids;

    public override bool Validate() => validator.ValidateMovement(Team, data);

    public override void Execute()
    {
        var troops = state.Get<TroopEntity>(data.Ids.Distinct()).Where(static troop => troop.CanMove).ToList();
        var path = new Path(data.Nodes.Select(finder.Get).Where(static waypoint => waypoint.Terrain != null))
        {
            Origin = troops.Count > 0 && troops[0].Group is { } former ? former.Path.Latest : default,
        };
        if (troops.Count == 0 || path.Empty)
            return;
        var group = FindGroup(troops) ?? CreateNewGroup();
        // A group's own place marches on while its troops fight.
        group.Position = troops.Centroid();
        group.Path = path;
        group.AddAll(troops);
        foreach (var troop in troops)
            troop.EngagementTarget = null;
    }

    public override string AsText() => $"MoveAction: {string.Join(", ", data.Ids)} to {string.Join(", ", data.Nodes)}";

    /// <summary>The moving group that the troops already form, or null when they come from several or none.</summary>
    private static DynamicGroupEntity? FindGroup(List<TroopEntity> troops)
    {
        var groups = troops.Select(static troop => troop.Group).OfType<DynamicGroupEntity>().Distinct().Take(2).ToList();
        return groups.Count == 1 ? groups[0] : null;
    }

    private DynamicGroupEntity CreateNewGroup()
    {
        var group = entityFactory.CreateSimulation<DynamicGroupEntity>();
        state.Add(group);
        return group;
    }
}
