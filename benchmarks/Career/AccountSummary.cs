using Taloran.Client.Metagame.Cache;

namespace Taloran.Benchmarks.Career;

/// <summary>Describes the account that a client has in its caches so that it can be compared with the servers' data.</summary>
internal static class AccountSummary
{
    // Leaves out what changes automatically over time, because the client and the servers may update it at different moments.
    public static string[] Describe(CacheCollection caches)
    {
        var player = caches.PlayerCache;
        var chests = caches.ChestCache.MatchChests.Select(static slot => $"{slot.SlotId}:{slot.ChestId}:{slot.Arena}");
        return
        [
            $"soft {player.Soft} hard {player.Hard} score {player.Score} experience {player.Experience} victories {player.Victories} of {player.GamesPlayed}",
            $"cards {string.Join(' ', caches.CollectionCache.Collection.Select(static card => $"{card.CardId}:{card.Level}:{card.Amount}"))}",
            $"deck {string.Join(' ', caches.CollectionCache.Deck.Select(static slot => $"{slot.SlotId}:{slot.Card.CardId}"))}",
            $"chests {string.Join(' ', chests.Order(StringComparer.Ordinal))}",
            $"piggy bank {caches.PiggyBankCache.PiggyBank!.Level}",
        ];
    }
}
