using Taloran.Client.Metagame.Cache;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Asks who the best players are.</summary>
public sealed class RankingClient(MetagameClientQueue queue, RankingCache rankingCache)
{
    public const string GlobalLeaderboard = "global";

    private const string UnknownRegion = "XX";
    private const int RankingPageSize = 100;

    /// <param name="leaderboard"><see cref="GlobalLeaderboard"/>, or the locale of a country; empty for players who have none.</param>
    public void GetTopScores(string leaderboard, Action? success = null, Action<string>? failure = null) => queue.Request(
        Routes.GetTopScores,
        new GetRankingRequest { Leaderboard = leaderboard.Length > 0 ? leaderboard : UnknownRegion, PageSize = RankingPageSize },
        reply =>
        {
            if (leaderboard == GlobalLeaderboard)
                rankingCache.UpdateGlobalRanking(reply);
            else
                rankingCache.UpdateLocalRanking(reply);
            success?.Invoke();
        },
        failure);
}
