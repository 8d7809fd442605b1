using static Taloran.Shared.Protos.GetLogsResponse.Types;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's latest battles. Raises no event when they change.</summary>
public sealed class MatchHistoryCache : MetagameCache
{
    /// <summary>The latest battles with the newest first, or null until they have been loaded.</summary>
    public IReadOnlyList<MatchLog>? BattleLogs { get; private set; }

    public void UpdateCache(IEnumerable<MatchLog> logs) => BattleLogs = [.. logs.OrderByDescending(static log => log.StartedAt)];
}
