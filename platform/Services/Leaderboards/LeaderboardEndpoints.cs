using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Leaderboards;

/// <summary>The endpoints for leaderboards whose entries have metadata of type <typeparamref name="T"/>.</summary>
internal static class LeaderboardEndpoints<T>
{
    public static readonly Endpoint<Request, Response> Top = Endpoint.Get<Request, Response>(
        static request => $"/l/{request.LeaderboardId}/top/1",
        static request => [("pageSize", request.PageSize)]);

    public static readonly Endpoint<Request, Response> Around = Endpoint.Get<Request, Response>(
        static request => $"/l/{request.LeaderboardId}/members/{request.EntityIds[0]}/around",
        static request => [("pageSize", request.PageSize)]);

    public static readonly Endpoint<Request, Response> Members = Endpoint.Get<Request, Response>(
        static request => $"/l/{request.LeaderboardId}/members",
        static request => [("ids", string.Join(',', request.EntityIds))]);

    internal sealed record Request(string LeaderboardId, string[] EntityIds, int PageSize = 0);

    internal sealed record Response(Entity<T>[]? Members, string? Reason);
}
