using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Binders;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Game;

/// <summary>Gives the displayed entities the data that the simulation does not send, such as cards, profiles and rules.</summary>
public sealed class PresentationEntityBinder(Match match, Team simulationTeam) : EntityBinder(match.Players)
{
    public static EntityBinder Create(Match match, Team simulationTeam, PathFinder finder) => new PresentationEntityBinder(match, simulationTeam);

    protected override void BindTerrain(TerrainEntity terrain)
    {
        if (terrain.GetComponent<TerrainController>() is { } controller)
            (controller.SimulationTeam, controller.Skin) = (simulationTeam, match.Map.Skin);
    }

    protected override void BindCastle(CastleEntity castle)
    {
        base.BindCastle(castle);
        if (castle.GetComponent<CastleController>() is { } controller)
            controller.Skin = match.Map.Skin;
    }

    protected override void BindCastleWall(CastleWallEntity wall)
    {
        base.BindCastleWall(wall);
        if (wall.GetComponent<CastleWallController>() is { } controller)
            controller.Skin = match.Map.Skin;
    }

    protected override void BindPlayer(PlayerEntity player)
    {
        player.Profile = Profile(player.Team);
        player.TierUpgrade = match.Rules.TierUpgrade;
    }

    protected override void BindReferee(RefereeEntity referee) => referee.Rules = match.Rules;
}
