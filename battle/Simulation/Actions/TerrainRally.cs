using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Actions;

internal static class TerrainRally
{
    /// <summary>Sets the node to which a terrain sends a team's troops next. With null, the troops stay.</summary>
    public static void SetRally(this TerrainEntity terrain, Team team, string? node)
    {
        if (team == Team.Home)
            terrain.HomeRallyTo = node;
        else if (team == Team.Visitor)
            terrain.VisitorRallyTo = node;
    }
}
