using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Model;

/// <summary>Queries for the entities of a team. <see cref="Team.None"/> finds entities without a team.</summary>
public static class StateQueries
{
    public static int CountByTeam<T>(this State state, Team team) where T : class, IHasTeam
    {
        var count = 0;
        foreach (var entity in state.Get<T>())
        {
            if (entity.Team == team)
                count++;
        }
        return count;
    }

    public static IEnumerable<T> FindByTeam<T>(this State state, Team team) where T : class, IHasTeam =>
        state.Find<T>(entity => entity.Team == team);

    /// <summary>Returns the team's first entity of this type, or null.</summary>
    public static T? FindOneByTeam<T>(this State state, Team team) where T : class, IHasTeam
    {
        foreach (var entity in state.Get<T>())
        {
            if (entity.Team == team)
                return entity;
        }
        return null;
    }

    /// <summary>Returns the number of the team's troops, including those that its barracks will still produce.</summary>
    public static int CountUnits(this State state, Team team)
    {
        // Skips troops that have not joined yet, because their barracks still includes them.
        var count = 0;
        foreach (var troop in state.Get<TroopEntity>())
        {
            if (troop.Team == team && troop.Joined)
                count++;
        }
        foreach (var spawner in state.Get<ISpawner>())
        {
            if (spawner.Team == team && spawner.Joined)
                count += spawner.SpawnRemaining();
        }
        return count;
    }

    public static PlayerEntity? FindPlayer(this State state, Team team) => state.FindOneByTeam<PlayerEntity>(team);

    public static CastleEntity? FindCastle(this State state, Team team) => state.FindOneByTeam<CastleEntity>(team);

    public static RefereeEntity? FindReferee(this State state) => state.GetOne<RefereeEntity>();

    /// <summary>Returns the team's regular income of a resource, or null. Does not include buildings.</summary>
    public static ResourceGeneratorEntity? FindResourceGenerator(this State state, Team team, ResourceType type) =>
        state.FindOne<ResourceGeneratorEntity>(generator => generator.Team == team && generator.CollectionResource.Type == type);
}
