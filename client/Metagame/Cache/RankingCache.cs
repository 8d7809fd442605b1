using Engine;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The best players of the world and of the player's country, as last heard. It raises no event.</summary>
public sealed class RankingCache : MetagameCache
{
    private readonly Board _global = new();
    private readonly Board _local = new();

    /// <summary>The members in order, or null until the server has told of them.</summary>
    public Ranking.Types.Member[]? GlobalRanking => _global.Members;

    public Ranking.Types.Member[]? LocalRanking => _local.Members;

    public Ranking.Types.Member? PlayerInGlobalRanking => _global.Ranking?.Player;

    public Ranking.Types.Member? PlayerInLocalRanking => _local.Ranking?.Player;

    public bool IsGlobalRankingOutdated => _global.IsOutdated;

    public bool IsLocalRankingOutdated => _local.IsOutdated;

    public void UpdateGlobalRanking(Ranking ranking) => _global.Update(ranking);

    public void UpdateLocalRanking(Ranking ranking) => _local.Update(ranking);

    private sealed class Board
    {
        private const double SecondsValid = 300;

        private double _updatedAt;

        public Ranking? Ranking { get; private set; }

        public Ranking.Types.Member[]? Members => Ranking == null ? null : [.. Ranking.Ranking_];

        public bool IsOutdated => _updatedAt + SecondsValid < Now;

        private static double Now => EngineHost.Current!.Time;

        public void Update(Ranking ranking) => (Ranking, _updatedAt) = (ranking, Now);
    }
}
