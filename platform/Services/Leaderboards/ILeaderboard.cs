using Orvalis.Platform.Leaderboards;

namespace Orvalis.Platform;

/// <summary>A leaderboard without metadata.</summary>
public interface ILeaderboard : ILeaderboardReader<Entity>;

/// <summary>A leaderboard with the game's own metadata for each entry.</summary>
public interface ILeaderboard<T> : ILeaderboardReader<Entity<T>>;

/// <summary>Reads one leaderboard, either from the service or from the cache. A page has 1 to 100 entries.</summary>
public interface ILeaderboardReader<TEntity>
{
    Task<Result<TEntity>> FetchEntity(string entityId);

    bool TryGetCachedEntity(string entityId, out TEntity entity);

    Task<Result<TEntity[]>> FetchEntities(string[] entityIds);

    bool TryGetCachedEntities(string[] entityIds, out TEntity[] entities);

    Task<Result<TEntity[]>> FetchEntitiesAroundEntity(string entityId, int pageSize);

    bool TryGetCachedEntitiesAroundEntity(string entityId, out TEntity[] entities, int pageSize);

    Task<Result<TEntity[]>> FetchTopEntities(int pageSize);

    bool TryGetCachedTopEntities(out TEntity[] entities, int pageSize);
}
