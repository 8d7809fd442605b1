using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Actions;

/// <summary>Makes each terrain of a chain send the side's troops on to the next one.</summary>
public sealed class RallyAction(
    int id, int tick, Team team, RallyActionData data, IActionValidator validator, PathFinder finder) : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateRally(Team, data);

    public override void Execute()
    {
        var chain = data.Nodes.Select(finder.GetTerrain).OfType<TerrainEntity>().ToList();
        foreach (var (from, to) in chain.Zip(chain.Skip(1)))
        {
            // Troops walk straight to the next terrain, so the chain ends where no road leads there.
            if (from != to && !finder.Graph.Get(from.NodeId).AdjacentNodes.Contains(finder.Graph.Get(to.NodeId)))
                return;
            from.SetRally(Team, from == to ? null : to.NodeId);
        }
    }

    public override string AsText() => $"RallyAction: {string.Join(", ", data.Nodes)}";
}

/// <summary>Lets a terrain keep the side's troops again.</summary>
public sealed class CancelRallyAction(
    int id, int tick, Team team, CancelRallyActionData data, IActionValidator validator, PathFinder finder) : BaseAction(id, tick, team)
{
    public override bool Validate() => validator.ValidateCancelRally(Team, data);

    public override void Execute() => finder.GetTerrain(data.Node!)?.SetRally(Team, null);

    public override string AsText() => $"CancelRallyAction: {data.Node}";
}
