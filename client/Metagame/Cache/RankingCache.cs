using Engine;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The best players in the world and in the player's country, as last loaded. Raises no event when they change.</summary>
public sealed class RankingCache(PlayerCache player) : MetagameCache
{
    private readonly Board _global = new(player);
    private readonly Board _local = new(player);

    /// <summary>The members, ordered by rank, or null until they have been loaded.</summary>
    public Ranking.Types.Member[]? GlobalRanking => _global.Members;

    public Ranking.Types.Member[]? LocalRanking => _local.Members;

    public Ranking.Types.Member? PlayerInGlobalRanking => _global.Ranking?.Player;

    public Ranking.Types.Member? PlayerInLocalRanking => _local.Ranking?.Player;

    public bool IsGlobalRankingOutdated => _global.IsOutdated;

    public bool IsLocalRankingOutdated => _local.IsOutdated;

    public void UpdateGlobalRanking(Ranking ranking) => _global.Update(ranking);

    public void UpdateLocalRanking(Ranking ranking) => _local.Update(ranking);

    private sealed class Board(PlayerCache player)
    {
        private const double SecondsValid = 300;

        private Ranking? _ranking;
        private double _updatedAt;

        /// <summary>The ranking as last loaded, but with the player's current name.</summary>
        public Ranking? Ranking
        {
            get
            {
                foreach (var member in _ranking?.Ranking_.Append(_ranking.Player).Where(member => member?.Id == player.PublicId) ?? [])
                    member.Name = player.Name;
                return _ranking;
            }
        }

        public Ranking.Types.Member[]? Members => Ranking == null ? null : [.. Ranking.Ranking_];

        public bool IsOutdated => _updatedAt + SecondsValid < Now;

        private static double Now => EngineHost.Current!.Time;

        public void Update(Ranking ranking) => (_ranking, _updatedAt) = (ranking, Now);
    }
}
