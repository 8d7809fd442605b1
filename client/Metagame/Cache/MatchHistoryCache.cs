using static Taloran.Shared.Protos.GetLogsResponse.Types;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's latest battles. It raises no event.</summary>
public sealed class MatchHistoryCache : MetagameCache
{
    /// <summary>The newest first, or null until the server has told of them.</summary>
    public IReadOnlyList<MatchLog>? BattleLogs { get; private set; }

    public void UpdateCache(IEnumerable<MatchLog> logs) => BattleLogs = [.. logs.OrderByDescending(static log => log.StartedAt)];
}
