using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;

namespace Taloran.Shared.Game.Actions;

internal static class TerrainRally
{
    /// <summary>Sets where a terrain sends the troops of a side. With null, the terrain keeps them.</summary>
    public static void SetRally(this TerrainEntity terrain, Team team, string? node)
    {
        if (team == Team.Home)
            terrain.HomeRallyTo = node;
        else if (team == Team.Visitor)
            terrain.VisitorRallyTo = node;
    }
}
