using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Leaderboards;

/// <summary>The endpoints of the leaderboard service, for metadata of one type.</summary>
internal static class LeaderboardEndpoints<T>
{
    public static readonly Endpoint<Ask, Answer> Top = Endpoint.Get<Ask, Answer>(
        static ask => $"/l/{ask.LeaderboardId}/top/1",
        static ask => [("pageSize", ask.PageSize)]);

    public static readonly Endpoint<Ask, Answer> Around = Endpoint.Get<Ask, Answer>(
        static ask => $"/l/{ask.LeaderboardId}/members/{ask.EntityIds[0]}/around",
        static ask => [("pageSize", ask.PageSize)]);

    public static readonly Endpoint<Ask, Answer> Members = Endpoint.Get<Ask, Answer>(
        static ask => $"/l/{ask.LeaderboardId}/members",
        static ask => [("ids", string.Join(',', ask.EntityIds))]);

    internal sealed record Ask(string LeaderboardId, string[] EntityIds, int PageSize = 0);

    internal sealed record Answer(Entity<T>[]? Members, string? Reason);
}
