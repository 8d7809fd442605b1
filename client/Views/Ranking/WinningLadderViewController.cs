using Engine.Content;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Ranking;

/// <summary>Shows the ranking of the player's league.</summary>
public sealed class WinningLadderViewController(Template template, LeagueCache leagueCache, RankingRows rows)
    : CloseableViewController<WinningLadderView>(template)
{
    protected override void OnPresent()
    {
        View.SetupInfo(leagueCache.CurrentSeason, leagueCache.TimeLeftInSeason);
        rows.Fill(View.RankingGrid, leagueCache.LeagueRanking ?? [], countsWins: true);
    }
}
