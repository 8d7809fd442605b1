using Taloran.Client.Metagame.Cache;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Asks who the best players are.</summary>
public sealed class RankingClient(MetagameClientQueue queue, RankingCache rankingCache)
{
    private const int RankingPageSize = 100;

    /// <param name="leaderboard"><see cref="Leaderboards.Global"/>, or the locale of a country; empty for players who have none.</param>
    public void GetTopScores(string leaderboard, Action? success = null, Action<string>? failure = null) => queue.Request(
        Routes.GetTopScores,
        new GetRankingRequest { Leaderboard = leaderboard.Length > 0 ? leaderboard : Leaderboards.UnknownCountry, PageSize = RankingPageSize },
        reply =>
        {
            if (leaderboard == Leaderboards.Global)
                rankingCache.UpdateGlobalRanking(reply);
            else
                rankingCache.UpdateLocalRanking(reply);
            success?.Invoke();
        },
        failure);
}
