using Taloran.Client.Metagame.Cache;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Requests the rankings of the best players.</summary>
public sealed class RankingClient(MetagameClientQueue queue, RankingCache rankingCache)
{
    private const int RankingPageSize = 100;

    /// <param name="leaderboard"><see cref="Leaderboards.Global"/>, a country code, or an empty string for players without a country.</param>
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
