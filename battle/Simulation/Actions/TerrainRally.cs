using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Actions;

internal static class TerrainRally
{
    /// <summary>Sets the node to which a team's troops continue from a terrain, or null if they stay there.</summary>
    public static void SetRally(this TerrainEntity terrain, Team team, string? node)
    {
        if (team == Team.Home)
            terrain.HomeRallyTo = node;
        else if (team == Team.Visitor)
            terrain.VisitorRallyTo = node;
    }
}
