/*
 * Sets the card of each entity before it joins a battle. Bind(State) subscribes to the state's
 * BeforeAddedEntity event; its handler runs BindEntity for the entity and then one hook chosen by
 * its type. The hooks for troops, buildings, castles and walls look up the profile of the entity's
 * team and take a card from its deck, while the other hooks are empty. Subclasses extend a hook by
 * overriding it and calling the base version first.
 */
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Binders;

/// <summary>Gives new entities their cards from their team's deck.</summary>
public class EntityBinder(IEnumerable<Player> players)
{
    /// <summary>
    /// Built once from the players, so a profile assigned to a player later is not seen here. Two
    /// players with the same team make ToDictionary throw.
    /// </summary>
    private readonly Dictionary<Team, Profile> _profiles = players.ToDictionary(static player => player.Team, static player => player.Profile);

    /// <summary>Binds all entities that are added to the given state from now on.</summary>
    public void Bind(State state) => state.BeforeAddedEntity += Bind;

    public void Bind(IEntity entity)
    {
        BindEntity(entity);
        // An entity of a type without a case only gets what BindEntity does.
        switch (entity)
        {
            case TroopEntity troop:
                BindTroop(troop);
                break;
            case BarrackEntity barrack:
                BindBarrack(barrack);
                break;
            case CollectorEntity collector:
                BindCollector(collector);
                break;
            case TerrainEntity terrain:
                BindTerrain(terrain);
                break;
            case CastleEntity castle:
                BindCastle(castle);
                break;
            case CastleWallEntity wall:
                BindCastleWall(wall);
                break;
            case TowerEntity tower:
                BindTower(tower);
                break;
            case ProjectileEntity projectile:
                BindProjectile(projectile);
                break;
            case PlayerEntity player:
                BindPlayer(player);
                break;
            case RefereeEntity referee:
                BindReferee(referee);
                break;
        }
    }

    /// <summary>Returns the profile of a team's player. The match must have a player for the team.</summary>
    protected Profile Profile(Team team) => _profiles[team];

    protected virtual void BindEntity(IEntity entity)
    {
    }

    /// <summary>
    /// Troops look up a barrack card, using their own data. A troop whose team has no player, such
    /// as Team.None, makes the profile lookup throw.
    /// </summary>
    protected virtual void BindTroop(TroopEntity troop) => troop.Card = Profile(troop.Team).Deck.GetBarrackCard(troop.Data);

    protected virtual void BindBarrack(BarrackEntity barrack) => barrack.Card = Profile(barrack.Team).Deck.GetBarrackCard(barrack.Data);

    protected virtual void BindCollector(CollectorEntity collector) =>
        collector.Card = Profile(collector.Team).Deck.GetCollectorCard(collector.Data);

    protected virtual void BindCastle(CastleEntity castle) => castle.Card = Profile(castle.Team).Deck.CastleCard;

    /// <summary>
    /// Walls have no card of their own and take the castle's.
    /// </summary>
    protected virtual void BindCastleWall(CastleWallEntity wall) => wall.Card = Profile(wall.Team).Deck.CastleCard;

    protected virtual void BindTower(TowerEntity tower) => tower.Card = Profile(tower.Team).Deck.GetTowerCard(tower.Data);

    protected virtual void BindProjectile(ProjectileEntity projectile)
    {
    }

    protected virtual void BindTerrain(TerrainEntity terrain)
    {
    }

    protected virtual void BindPlayer(PlayerEntity player)
    {
    }

    protected virtual void BindReferee(RefereeEntity referee)
    {
    }
}
