using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Leaderboards;

internal sealed class Leaderboard(string id, ServiceClient service, LeaderboardCache cache)
    : LeaderboardReader<object, Entity>(id, service, cache, static entity => entity), ILeaderboard;

internal sealed class Leaderboard<T>(string id, ServiceClient service, LeaderboardCache cache)
    : LeaderboardReader<T, Entity<T>>(id, service, cache, static entity => entity), ILeaderboard<T>;

/// <typeparam name="T">The type of the metadata that the service stores with each entry.</typeparam>
/// <typeparam name="TEntity">The type of the entries that the game receives.</typeparam>
internal abstract class LeaderboardReader<T, TEntity>(
    string id,
    ServiceClient service,
    LeaderboardCache cache,
    Func<Entity<T>, TEntity> convert) : ILeaderboardReader<TEntity>
{
    private const string One = "MemberScoreAndRank";
    private const string Several = "MultipleMembersScoreAndRank";
    private const string Around = "MembersAroundMember";
    private const string Top = "TopNMembers";

    public async Task<Result<TEntity>> FetchEntity(string entityId)
    {
        var found = await Fetch(LeaderboardEndpoints<T>.Members, [entityId]);
        return found.Select(members => AddToCache(members[..1], One, members[0].Id)[0]);
    }

    public bool TryGetCachedEntity(string entityId, out TEntity entity)
    {
        var isKnown = FindInCache(out var entities, One, entityId);
        entity = isKnown ? entities[0] : convert(default);
        return isKnown;
    }

    public async Task<Result<TEntity[]>> FetchEntities(string[] entityIds)
    {
        var found = await Fetch(LeaderboardEndpoints<T>.Members, entityIds);
        // The cache key only contains the IDs that were found, so that an incomplete response does not count as complete later.
        return found.Select(members => AddToCache(members, Several, [.. members.Select(static member => member.Id)]));
    }

    public bool TryGetCachedEntities(string[] entityIds, out TEntity[] entities) => FindInCache(out entities, Several, entityIds);

    public async Task<Result<TEntity[]>> FetchEntitiesAroundEntity(string entityId, int pageSize)
    {
        var found = await Fetch(LeaderboardEndpoints<T>.Around, [entityId], pageSize);
        return found.Select(members => AddToCache(members, Around, entityId, $"{pageSize}"));
    }

    public bool TryGetCachedEntitiesAroundEntity(string entityId, out TEntity[] entities, int pageSize) =>
        FindInCache(out entities, Around, entityId, $"{pageSize}");

    public async Task<Result<TEntity[]>> FetchTopEntities(int pageSize)
    {
        var found = await Fetch(LeaderboardEndpoints<T>.Top, [], pageSize);
        return found.Select(members => AddToCache(members, Top, $"{pageSize}"));
    }

    public bool TryGetCachedTopEntities(out TEntity[] entities, int pageSize) => FindInCache(out entities, Top, $"{pageSize}");

    private async Task<Result<Entity<T>[]>> Fetch(
        Endpoint<LeaderboardEndpoints<T>.Request, LeaderboardEndpoints<T>.Response> endpoint,
        string[] entityIds,
        int pageSize = 1)
    {
        if (pageSize is < 1 or > 100)
            return Result<Entity<T>[]>.Error(new ArgumentOutOfRangeException(nameof(pageSize), "page size must be between 1 and 100"));
        var response = await service.Send(endpoint, new(id, entityIds, pageSize));
        if (response.StatusCode != 200)
            return Result<Entity<T>[]>.Error(LeaderboardException.From(
                response.StatusCode,
                $"{response.Data?.Reason}\n{response.Error}",
                response.DeserializationException));
        return response.Data?.Members is { Length: > 0 } members
            ? Result<Entity<T>[]>.Success(members)
            : Result<Entity<T>[]>.Error(LeaderboardException.NotFound());
    }

    private TEntity[] AddToCache(Entity<T>[] members, string query, params string?[] details)
    {
        cache.Set(CreateKey(query, details), members);
        return Array.ConvertAll(members, convert.Invoke);
    }

    private bool FindInCache(out TEntity[] entities, string query, params string?[] details)
    {
        var cached = cache.Find<T>(CreateKey(query, details));
        entities = Array.ConvertAll(cached ?? [], convert.Invoke);
        return cached != null;
    }

    private string CreateKey(string query, string?[] details) => string.Join('_', [query, id, typeof(T).Name, .. details.Order(StringComparer.Ordinal)]);
}
